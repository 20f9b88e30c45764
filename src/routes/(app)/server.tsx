import { ServerConfig } from '@/components/onboarding/ServerConfig';

export default function ServerConfigScreen() {
    return <ServerConfig />;
}
