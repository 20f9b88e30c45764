import { PlainPage } from '@/components/shell/PlainPage';

export function RestoreByCode() {
    return <PlainPage title="restore" />;
}
