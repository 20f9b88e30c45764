import { createStore } from 'zustand/vanilla';
import { random } from '@/platform/cryptography/random';
import type { Machine } from '@/sync/records';
import type { ConfigReport, ConfigSetItem } from '@/wire/machineConfig';
import {
    buildConfigSetParams,
    type ConfigNotice,
    type ConfigSetOutcome,
    configSetErrorToNoticeKey,
    parseConfigReport,
    parseConfigSetResponse,
    shouldShowEnvPriority,
    TOKEN_KEY,
} from './configMessages';
import { type ConfigTarget, chooseConfigTarget } from './configTarget';

interface VoiceConfigState {
    phase: 'loading' | 'ready' | 'error' | 'no-machine' | 'legacy';
    /** Undefined until the machines are known. */
    target: ConfigTarget | null | undefined;
    /** What the target has last told about its configuration. */
    report: ConfigReport | null;
    droppedSecret: boolean;
    /** Whether a change is on its way. */
    busy: boolean;
    notice: ConfigNotice | null;
}

type CallMachine = (machineId: string, method: 'config-get' | 'config-set', parameters: object) => Promise<unknown>;

/** A computer's speech configuration, for as long as one screen shows it. */
export function createVoiceConfig(callMachine: CallMachine) {
    const store = createStore<VoiceConfigState>(() => ({
        phase: 'loading',
        target: undefined,
        report: null,
        droppedSecret: false,
        busy: false,
        notice: null,
    }));
    /** Counts the refreshes. An answer to a request from before the latest refresh is dropped. */
    let generation = 0;

    async function refresh(): Promise<void> {
        const asked = ++generation;
        const { target } = store.getState();
        const phase = !target ? 'no-machine' : target.isCapable ? 'loading' : 'legacy';
        store.setState({ phase, report: null, droppedSecret: false });
        if (!target?.isCapable) return;
        const read = await callMachine(target.id, 'config-get', {}).then(parseConfigReport, () => null);
        if (asked === generation) store.setState(read ? { ...read, phase: 'ready' } : { phase: 'error' });
    }

    function followMachines(machines: readonly Machine[]): void {
        const before = store.getState().target;
        const target = chooseConfigTarget(machines, before?.id);
        if (before !== undefined && target?.id === before?.id && target?.isCapable === before?.isCapable) return;
        store.setState({ target });
        void refresh();
    }

    /** The choice holds for as long as that machine is online. */
    function choose(machineId: string): void {
        store.setState({ target: { id: machineId, isCapable: true } });
        void refresh();
    }

    /** An error may quote the parameters, and with them the key. So nothing of the error is kept or logged. */
    async function send(machineId: string, item: ConfigSetItem): Promise<ConfigSetOutcome> {
        try {
            const parameters = buildConfigSetParams(random.uuid(), [item]);
            return parseConfigSetResponse(await callMachine(machineId, 'config-set', parameters));
        } catch {
            return { kind: 'invalid' };
        }
    }

    /**
     * `meantFor` is the machine that the person saw. While a dialog was open, another one may have become the target.
     */
    async function change(meantFor: string | undefined, item: ConfigSetItem): Promise<void> {
        const { target, report, busy } = store.getState();
        if (!target || busy) return;
        if (target.id !== meantFor || !report) return store.setState({ notice: 'setFailed' });
        const asked = generation;
        store.setState({ busy: true });
        const outcome = await send(target.id, item);
        store.setState({ busy: false, ...(asked === generation && afterChange(outcome, item)) });
    }

    return { store, followMachines, choose, refresh, change, clearNotice: () => store.setState({ notice: null }) };
}

function afterChange(outcome: ConfigSetOutcome, { key }: ConfigSetItem): Partial<VoiceConfigState> {
    switch (outcome.kind) {
        case 'executed': {
            const { report, droppedSecret } = outcome;
            const isOverruled = key === TOKEN_KEY && shouldShowEnvPriority(report, key);
            return { phase: 'ready', report, droppedSecret, notice: isOverruled ? 'envPriority' : null };
        }
        case 'rejected':
            return { notice: configSetErrorToNoticeKey(outcome.code) };
        case 'invalid':
            return { notice: 'setFailed' };
    }
}
