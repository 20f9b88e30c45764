/*
 * Puts the troubleshooting page on its route, without any parameters.
 */
import { Troubleshoot } from '@/components/machine/Troubleshoot';

export default function TroubleshootScreen() {
    return <Troubleshoot />;
}
