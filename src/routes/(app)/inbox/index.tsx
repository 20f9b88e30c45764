/*
 * Puts the inbox on its route, where the stack hides the header.
 */
import { Inbox } from '@/components/social/Inbox';

export default function InboxPage() {
    return <Inbox />;
}
