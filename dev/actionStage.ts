import { afterAll, afterEach, beforeAll, expect, vi } from 'vitest';
import type { Session } from '@/sync/records';
import { setServerUrl } from '@/sync/relay/serverConfig';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { delay } from '@/utils/async/time';
import { createWorktree } from './computer/scratch/worktree';
import type { Session as Agent } from './computer/session';
import { type Local, startLocal } from './startLocal';

/** The phone's engine with a simulated computer that runs real git, for the tests of a file that imports this. */
export let local: Local;

export const held = (id: string) => storage.getState().sessions[id] as Session;
export const untilHeld = (id: string, test: (session: Session) => unknown = () => true) =>
    vi.waitFor(() => expect(held(id) && test(held(id))).toBeTruthy(), 5_000);

export async function start(path = 'app', harness?: 'codex' | 'kez'): Promise<Agent> {
    const agent = await local.computer.startSession({ path, harness });
    await untilHeld(agent.id, (session) => session.active);
    return agent;
}

/** The agent's next return takes a second. */
export function reviveLate(agent: Agent) {
    const revive = agent.revive.bind(agent);
    return vi.spyOn(agent, 'revive').mockImplementationOnce(() => delay(1_000).then(revive));
}

/** Resolves while the agent is still coming back with its computer. `isBack` resolves once it is there. */
export async function sleepAndWake(agent: Agent): Promise<{ isBack: Promise<unknown> }> {
    await local.command('machine offline');
    await untilHeld(agent.id, ({ active }) => !active);
    reviveLate(agent);
    const isBack = local.command('machine online');
    await untilHeld(agent.id, ({ expectedSince }) => expectedSince);
    return { isBack };
}

/** The real time. */
export const { now } = Date;
let sleptMs = 0;
/** From now on it is an hour later. The clock does not go back, or an old connection would look alive. */
export function sleepPhone(milliseconds = 3_600_000): void {
    sleptMs += milliseconds;
}

beforeAll(async () => {
    Date.now = () => now() + sleptMs;
    local = await startLocal({ testAccount: true, tempo: 0, seed: 2 });
    setServerUrl(local.relay.url);
    await sync.create(local.testAccount!.credentials);
    await vi.waitFor(() => expect(storage.getState().isDataReady).toBe(true));
    await vi.waitFor(() => expect(storage.getState().machines[local.computer.machine.id]?.active).toBe(true));
});
afterEach(() => {
    local.relay.faults.clear();
    vi.restoreAllMocks();
});
afterAll(async () => {
    sync.close();
    apiSocket.disconnect();
    await local.close();
    Date.now = now;
});

/** The phone has been connected for a while. */
export async function beConnectedLong(): Promise<void> {
    await apiSocket.connectedWithin(5_000);
    storage.setState({ socketLastConnectedAt: 0 });
}

/** Nobody has heard of the agent for a while. */
export const beSilent = async (agent: Agent) => {
    await untilHeld(agent.id, ({ active }) => !active);
    const { sessions } = storage.getState();
    storage.setState({
        sessions: { ...sessions, [agent.id]: { ...held(agent.id), silentSince: Date.now() - 12_000 } },
    });
};

export const isMarked = (id: string) => storage.getState().archivingSessionIds.has(id);
export const startInWorktree = async (name: string) => {
    const { scratch } = local.computer;
    return start(await createWorktree(scratch, scratch.inside('app'), name));
};
