import { PlainPage } from '@/components/shell/PlainPage';

export function UserProfile(_: { id: string }) {
    return <PlainPage title="user/[id]" />;
}
