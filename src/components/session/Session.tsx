/*
 * Shows a plain page with a fixed title, ignoring `id`.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function Session(_: { id: string }) {
    return <PlainPage title="session/[id]" />;
}
