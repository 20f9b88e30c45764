import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { nameAmongSeveral } from '@/sync/machines/machineChoices';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { useAllMachines } from '@/sync/storage/hooks/machineHooks';
import { PROVIDER_KEY, TOKEN_KEY } from './configMessages';
import { listConfigurable } from './configTarget';
import { createVoiceConfig } from './voiceConfig';

/**
 * A change is meant for the machine that was shown when this hook returned the function for it. A dialog may call that
 * function later: if another machine is shown by then, the change fails.
 */
export function useVoiceConfig() {
    const [config] = useState(() =>
        createVoiceConfig((id, method, parameters) => apiSocket.machineRPC(id, method, parameters)),
    );
    const machines = useAllMachines();
    useEffect(() => config.followMachines(machines), [config, machines]);
    const { target, ...state } = useStore(config.store);
    const choices = useMachineChoices();
    const setToken = (value: string) => config.change(target?.id, { key: TOKEN_KEY, value, secret: true });
    return {
        ...state,
        /** The computer whose configuration is shown. Null if the account has only one computer. */
        computerName: nameAmongSeveral(choices, target?.id),
        computers: listConfigurable(choices, machines),
        chooseComputer: config.choose,
        refresh: config.refresh,
        setProvider: (value: string) => config.change(target?.id, { key: PROVIDER_KEY, value }),
        setToken,
        deleteToken: () => setToken(''),
        clearNotice: config.clearNotice,
    };
}

export type VoiceConfig = ReturnType<typeof useVoiceConfig>;
