import { SessionHistoryList } from '@/components/session/SessionHistoryList';

export default function SessionHistory() {
    return <SessionHistoryList />;
}
