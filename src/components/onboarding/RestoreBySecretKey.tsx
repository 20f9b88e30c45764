/*
 * Renders a plain page titled "restore/manual", without state or props.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function RestoreBySecretKey() {
    return <PlainPage title="restore/manual" />;
}
