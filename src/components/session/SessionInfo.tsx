/*
 * Shows a plain page with a fixed title, ignoring `id`.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function SessionInfo(_: { id: string }) {
    return <PlainPage title="session/[id]/info" />;
}
