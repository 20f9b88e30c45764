import { PlainPage } from '@/components/shell/PlainPage';

export function NewSession() {
    return <PlainPage title="new" />;
}
