/*
 * Shows an otherwise empty page under the fixed title "troubleshoot".
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function Troubleshoot() {
    return <PlainPage title="troubleshoot" />;
}
