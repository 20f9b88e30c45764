import { TerminalConnect } from '@/components/onboarding/TerminalConnect';

export default function TerminalConnectScreen() {
    return <TerminalConnect />;
}
