import { PlainPage } from '@/components/shell/PlainPage';

export function Friends() {
    return <PlainPage title="friends" />;
}
