import { PlainPage } from '@/components/shell/PlainPage';

export function ServerConfig() {
    return <PlainPage title="server" />;
}
