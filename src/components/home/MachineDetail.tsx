/*
 * Shows a plain page with a fixed title, whatever the id.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function MachineDetail(_: { id: string }) {
    return <PlainPage title="machine/[id]" />;
}
