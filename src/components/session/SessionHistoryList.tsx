/*
 * Shows a plain page with a fixed title and no list.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function SessionHistoryList() {
    return <PlainPage title="session/recent" />;
}
