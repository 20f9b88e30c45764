/*
 * Puts the terminal's connection page on its route, without any parameters.
 */
import { TerminalConnect } from '@/components/onboarding/pairingLink/TerminalConnect';

export default function TerminalConnectScreen() {
    return <TerminalConnect />;
}
