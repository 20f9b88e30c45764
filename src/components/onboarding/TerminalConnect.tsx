/*
 * Renders a plain page titled "terminal/connect", without state or props.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function TerminalConnect() {
    return <PlainPage title="terminal/connect" />;
}
