/*
 * Puts the session history on its route, without any parameters.
 */
import { SessionHistoryList } from '@/components/history/SessionHistoryList';

export default function SessionHistory() {
    return <SessionHistoryList />;
}
