import { PlainPage } from '@/components/shell/PlainPage';

export function Inbox() {
    return <PlainPage title="inbox" />;
}
