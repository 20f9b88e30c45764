/*
 * Shows a plain page with a fixed title, whatever the path.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function File(_: { id: string; path: string }) {
    return <PlainPage title="session/[id]/file" />;
}
