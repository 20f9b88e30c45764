import { usePathname } from 'expo-router';
import { useSyncExternalStore } from 'react';
import { getChosenServerUrl, getServerInfo, getServerUrl } from '@/sync/relay/serverConfig';

/** Host and port of a relay, nothing for the usual one. */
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
 * Of the relay that was chosen for the next sign-in, or of the one that the account is at. It changes on a screen of its
 * own: the return from there changes the route, and with it the name is read again.
 */
export function useCustomServerName(which: keyof typeof readName = 'chosen'): string | undefined {
    usePathname();
    return useSyncExternalStore(neverTells, readName[which], readName[which]);
}
