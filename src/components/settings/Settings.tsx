/*
 * Renders a PlainPage with the fixed title settings and no state.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function Settings() {
    return <PlainPage title="settings" />;
}
