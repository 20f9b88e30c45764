/*
 * Draws a PlainPage with a fixed title and nothing else.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function Changelog() {
    return <PlainPage title="changelog" />;
}
