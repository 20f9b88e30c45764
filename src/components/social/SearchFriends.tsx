import { PlainPage } from '@/components/shell/PlainPage';

export function SearchFriends() {
    return <PlainPage title="friends/search" />;
}
