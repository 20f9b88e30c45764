import { ConnectClaude } from '@/components/settings/ConnectClaude';

export default function ClaudeOAuth() {
    return <ConnectClaude />;
}
