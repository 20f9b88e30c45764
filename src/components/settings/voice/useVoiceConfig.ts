import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { useAllMachines } from '@/sync/storage/hooks/machineHooks';
import { PROVIDER_KEY, TOKEN_KEY } from './configMessages';
import { createVoiceConfig } from './voiceConfig';

/** The changes are meant for the machine that was shown when they were handed out, however long a dialog keeps them. */
export function useVoiceConfig() {
    const [config] = useState(() =>
        createVoiceConfig((id, method, parameters) => apiSocket.machineRPC(id, method, parameters)),
    );
    const machines = useAllMachines();
    useEffect(() => config.followMachines(machines), [config, machines]);
    const { target, ...state } = useStore(config.store);
    const setToken = (value: string) => config.change(target?.id, { key: TOKEN_KEY, value, secret: true });
    return {
        ...state,
        refresh: config.refresh,
        setProvider: (value: string) => config.change(target?.id, { key: PROVIDER_KEY, value }),
        setToken,
        deleteToken: () => setToken(''),
        clearNotice: config.clearNotice,
    };
}

export type VoiceConfig = ReturnType<typeof useVoiceConfig>;
