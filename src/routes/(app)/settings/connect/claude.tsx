/*
 * Fills the shared connection instructions with Claude's name and command.
 */
import { ConnectCommandInstructions } from '@/components/settings/ConnectCommandInstructions';

export default function ClaudeOAuth() {
    return <ConnectCommandInstructions name="Claude" command="jorvi connect claude" />;
}
