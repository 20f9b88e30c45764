import { usePathname } from 'expo-router';
import { useSyncExternalStore } from 'react';
import { getServerInfo } from '@/sync/relay/serverConfig';

/** Host and port of the relay that the person has chosen, nothing for the usual one. */
function customServerName(): string | undefined {
    const { isCustom, hostname, port } = getServerInfo();
    if (!isCustom) return undefined;
    return port ? `${hostname}:${port}` : hostname;
}

const neverTells = () => () => {};

/** It changes on a screen of its own: the return from there changes the route, and with it the name is read again. */
export function useCustomServerName(): string | undefined {
    usePathname();
    return useSyncExternalStore(neverTells, customServerName, customServerName);
}
