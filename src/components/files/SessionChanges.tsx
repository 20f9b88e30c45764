/*
 * Shows a plain page with a fixed title, whatever the id.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function SessionChanges(_: { id: string }) {
    return <PlainPage title="session/[id]/changes" />;
}
