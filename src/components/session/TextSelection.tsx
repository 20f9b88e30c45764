/*
 * Shows a plain page with a fixed title, taking no props.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function TextSelection() {
    return <PlainPage title="text-selection" />;
}
