/*
 * Renders a plain page titled "terminal", without state or props.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function Terminal() {
    return <PlainPage title="terminal" />;
}
