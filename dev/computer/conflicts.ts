/*
 * Builds the callback that a computer registers with its relay on joining an account, to play
 * another client's write to the same record. It opens the stored value with the matching key,
 * changes one field and seals the result again, so the other fields survive. It returns undefined
 * for another account, an empty value, or a record it cannot open.
 */
import type { RecordChanger } from '../relay/relayTypes';
import type { Computer } from './computer';

/** Makes the changed record when the relay plays a write of another client, so that the app has something to merge. */
export function changeAsAnotherClient(computer: Computer): RecordChanger {
    return async ({ accountId, kind, id, value }) => {
        if (accountId !== computer.account.id || value === null) return undefined;
        switch (kind) {
            case 'settings': {
                if (!computer.keys.knowsSecret) return undefined;
                const settings = (await computer.keys.account.decryptRaw(value)) ?? {};
                // Flipping makes the write a real change: a missing flag counts as false and
                // becomes true.
                const changed = { ...settings, showLineNumbers: !(settings as Settings).showLineNumbers };
                return computer.keys.account.encryptRaw(changed);
            }
            case 'sessionMetadata': {
                const seal = computer.sessions.get(id)?.record.seal;
                const metadata = await seal?.open(value);
                return metadata ? seal?.seal({ ...metadata, gitBranch: `branch-${Date.now()}` }) : undefined;
            }
            case 'machineMetadata': {
                // The map is keyed by machine kind, so the id has to be searched for.
                const seal = [...computer.machines.values()].find((machine) => machine.id === id)?.seal;
                const metadata = await seal?.open(value);
                return metadata
                    ? seal?.seal({ ...metadata, daemonLastKnownPid: Math.floor(Math.random() * 30_000) })
                    : undefined;
            }
            case 'artifactHeader':
            case 'artifactBody': {
                const artifact = computer.account.artifacts.get(id);
                if (!artifact || !computer.keys.knowsSecret) return undefined;
                const seal = await computer.keys.sealOf(artifact);
                const field = kind === 'artifactHeader' ? 'title' : 'body';
                const part = (await seal?.open(value)) as Record<string, unknown> | null;
                // The suffix piles up: "Plan" becomes "Plan (changed elsewhere)", and a second
                // conflict adds it again.
                return part ? seal?.seal({ ...part, [field]: `${part[field] ?? ''} (changed elsewhere)` }) : undefined;
            }
        }
    };
}

interface Settings {
    showLineNumbers?: boolean;
}
