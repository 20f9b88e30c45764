import { usePathname } from 'expo-router';
import { useSyncExternalStore } from 'react';
import { getChosenServerUrl, getServerInfo, getServerUrl } from '@/sync/relay/serverConfig';

/** The host and port of a relay. Undefined for the default relay. */
function customServerName(server: string): string | undefined {
    const { isCustom, hostname, port } = getServerInfo(server);
    if (!isCustom) return undefined;
    return port ? `${hostname}:${port}` : hostname;
}

const readName = {
    chosen: () => customServerName(getChosenServerUrl()),
    inUse: () => customServerName(getServerUrl()),
};

const neverTells = () => () => {};

/**
 * The name of the relay that was chosen for the next sign-in, or of the one that the account uses. The relay is chosen
 * on a screen of its own, so reading the name again at each change of the route is enough.
 */
export function useCustomServerName(which: keyof typeof readName = 'chosen'): string | undefined {
    usePathname();
    return useSyncExternalStore(neverTells, readName[which], readName[which]);
}
