/*
 * Drives resume, worktree making and copying from the phone's side against the staged computer and
 * relay, then compares what the phone holds with what the computer's records say. Most tests take
 * an agent from `start`, set up spies or relay faults, and only then call the action, because a
 * one-time replacement is used up by whichever call comes first. Sessions are mostly looked up
 * again with `held`, since updates arrive between the steps.
 */
import { describe, expect, it, vi } from 'vitest';
import { canForkSession, copySession, forkSession } from '@/hooks/session/forkSession';
import { resumeSession } from '@/hooks/session/resumeSession';
import { createWorktree as askForWorktree } from '@/sync/newSession/places/worktrees';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { cutAfter, listRewindPoints } from '@/sync/ops/rewindPoints';
import { getSessionForkSource } from '@/sync/ops/sessionForkSource';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { NoAnswerError } from '@/sync/relay/socket/socketClient';
import { storage } from '@/sync/storage/storage';
import { delay } from '@/utils/async/time';
import { held, local, sleepAndWake, start, untilHeld } from './actionStage';
import type { Session as Agent } from './computer/session';

// The actions of a session's menu that begin something.

describe('resume', () => {
    // The word picks what the next resume does: `same` keeps the id, `new` gives another, `error`
    // fails. The session is at rest and set to plan mode before it is returned, so a mode chosen
    // later can be told from this one.
    const end = async (how: string) => {
        const { id } = await start();
        await local.command(`resume ${how}`);
        await untilHeld(id, (session) => !session.active);
        sessionSetAgentModes(id, { permissionMode: 'plan' });
        return held(id);
    };

    it.each(['same', 'new'])('under the %s id, in the mode that was chosen and with what was typed', async (how) => {
        const session = await end(how);
        storage.getState().updateSessionDraft(session.id, 'And then');
        // Not awaited, so the modes below change while the resume is under way. The session passed
        // in was read before that, and the later choice has to win.
        const resuming = resumeSession(session);
        sessionSetAgentModes(session.id, { permissionMode: 'acceptEdits', effortLevel: 'low' });
        const resumedId = await resuming;
        expect(resumedId === session.id).toBe(how === 'same');
        const modes = { permissionMode: 'acceptEdits', effortLevel: 'low' };
        expect(held(resumedId!)).toMatchObject({ active: true, ...modes, draft: 'And then' });
        await vi.waitFor(async () =>
            expect(await local.computer.sessions.get(resumedId!)!.record.metadata()).toMatchObject(modes),
        );
        // Under a new id the draft moves and is not copied; under the same id this is the very
        // session that has to keep it.
        if (how === 'new') expect(held(session.id).draft).toBeNull();
    });

    describe('starts no second agent', () => {
        /** The agent starts at once, but its record and its first sign of life reach the relay late. */
        const tellLate = ({ record }: Agent) => {
            // Both originals are bound before the spies replace them; a lookup at call time would
            // find the spy again.
            const [write, tell] = [record.updateMetadata.bind(record), record.setActivity.bind(record)];
            vi.spyOn(record, 'updateMetadata').mockImplementationOnce((change) => delay(500).then(() => write(change)));
            // Only the first write of metadata is late, by 500 ms, whereas each sign of life comes
            // 1,000 ms late, so the record can change before the agent counts as active.
            vi.spyOn(record, 'setActivity').mockImplementation((...told) => {
                setTimeout(() => tell(...told), 1_000);
            });
        };
        /** The next call reaches the computer, but fails here. */
        const askInVain = (error: Error) => {
            const ask = apiSocket.machineRPC.bind(apiSocket);
            vi.spyOn(apiSocket, 'machineRPC').mockImplementationOnce(async (...call) => {
                // The request does go out and only its answer is replaced by the error. The
                // replacement serves one call, so a repeated one would get through and show in the
                // count.
                void ask(...call);
                throw error;
            });
        };
        const wake = async (agent: Agent) => {
            await local.command('machine offline');
            await untilHeld(agent.id, (session) => !session.active);
            // Set before the machine returns, so the agent's first sign of life lags behind and
            // the wait below can end with the machine active and the session still at rest.
            tellLate(agent);
            void local.command('machine online');
            await vi.waitFor(() => expect(storage.getState().machines[local.computer.machine.id]?.active).toBe(true));
        };

        // The number is how many resume calls may leave the phone in all, those of the preparation
        // included: 1 where the preparation itself asks for a resume, 0 where the agent comes back
        // by other means.
        it.each<[string, number, (agent: Agent) => Promise<unknown>]>([
            [
                'after a hasty second press',
                1,
                async (agent) => {
                    tellLate(agent);
                    await resumeSession(held(agent.id));
                },
            ],
            [
                'after an answer that was lost, which is no failure',
                1,
                async (agent) => {
                    tellLate(agent);
                    askInVain(new NoAnswerError('The computer did not respond'));
                    expect(await resumeSession(held(agent.id))).toBe(agent.id);
                },
            ],
            [
                'after an answer that could not be read',
                1,
                async (agent) => {
                    tellLate(agent);
                    askInVain(new Error('Unreadable'));
                    await expect(resumeSession(held(agent.id))).rejects.toThrow('Unreadable');
                },
            ],
            [
                'where the computer has resumed it while the phone slept',
                0,
                async (agent) => {
                    // The line is cut before the revival, so the phone cannot hear of it live, and
                    // the resume under test starts without waiting for the connection.
                    apiSocket.disconnect();
                    await agent.revive();
                    apiSocket.connect();
                },
            ],
            [
                'where another phone asks for it at the same moment',
                0,
                async (agent) => {
                    await untilHeld(agent.id, ({ metadata }) => metadata?.permissionMode === 'plan');
                    const write = apiSocket.emitWithAck.bind(apiSocket);
                    vi.spyOn(apiSocket, 'emitWithAck').mockImplementationOnce(async (...event) => {
                        // This runs ahead of the phone's own write: the record changes and the
                        // agent begins to revive before the write goes out, while `tellLate` holds
                        // up the agent's news.
                        await agent.record.updateMetadata(() => {});
                        tellLate(agent);
                        void agent.revive();
                        return write(...event);
                    });
                },
            ],
            [
                'on a laptop that has just woken',
                0,
                async (agent) => {
                    await agent.revive();
                    await untilHeld(agent.id, (session) => session.active);
                    await wake(agent);
                },
            ],
        ])('%s', async (_, expected, prepare) => {
            const { id } = await end('same');
            // Placed before the preparation so that its calls are counted too: for the hasty
            // second press one call comes from there and none may follow.
            const call = vi.spyOn(apiSocket, 'rpcCall');
            await prepare(local.computer.sessions.get(id)!);
            expect(await resumeSession(held(id))).toBe(id);
            expect(held(id).active).toBe(true);
            const resumes = call.mock.calls.filter(([method]) => method.endsWith(':resume-jorvi-session'));
            expect(resumes).toHaveLength(expected);
        });

        it.each([
            ['', false],
            [', also while that is still coming back with its laptop', true],
        ])('where a terminal has resumed it under a new id, and takes the draft there%s', async (_, isComing) => {
            const session = await end('same');
            storage.getState().updateSessionDraft(session.id, 'And then');
            // It has the same conversation but another id, which is what lets the resume answer
            // with this session instead of reviving the old one.
            const copy = await local.computer.startSession({ conversationId: session.metadata!.claudeSessionId });
            await untilHeld(copy.id, ({ active }) => active);
            const coming = isComing ? await sleepAndWake(copy) : null;
            expect(await resumeSession(session)).toBe(copy.id);
            expect([held(session.id).draft, held(copy.id).draft]).toEqual([null, 'And then']);
            expect(held(session.id).active).toBe(false);
            await coming?.isBack;
        });
    });

    it('tells what the computer or the phone has against it', async () => {
        const session = await end('error');
        await expect(resumeSession(session)).rejects.toThrow('could not find its conversation');
        // A changed copy, so the store keeps the true version; the refusal has to name the version
        // it was given.
        const tooOld = { ...session, permissionMode: 'auto', metadata: { ...session.metadata!, version: '0.9.0' } };
        await expect(resumeSession(tooOld)).rejects.toMatchObject({ name: 'RetryableError', message: /v0\.9\.0/ });
    });
});

it('a worktree that is long in the making has the line looked at, which may be dead', async () => {
    const { machine, scratch } = local.computer;
    const look = vi.spyOn(apiSocket, 'heardAllWithin');
    // One bash call takes 3.5 seconds. That must not count as a failure, yet it is long enough for
    // the line to be checked.
    local.relay.faults.set({ kind: 'delay', at: `${machine.id}:bash`, ms: 3_500, times: 1 });
    expect(await askForWorktree(machine.id, scratch.inside('app'))).toMatchObject({ success: true });
    expect(look).toHaveBeenCalled();
});

describe('copies', () => {
    const textsOf = async (id: string) => {
        const transcript = await local.computer.sessions.get(id)!.record.readTranscript();
        return transcript.flatMap(({ record }) =>
            record.role === 'user' ? [(record.content as { text: string }).text] : [],
        );
    };

    it.each(['claude', 'codex'] as const)('of a %s session, whole and up to a turn', async (harness) => {
        const agent = await start('app', harness === 'codex' ? harness : undefined);
        for (const text of ['One', 'Two', 'Three']) {
            await agent.record.append([{ role: 'user', content: { type: 'text', text }, meta: {} }]);
        }
        const source = getSessionForkSource(held(agent.id))!;
        const { points } = await listRewindPoints(source);
        expect(points.map(({ text }) => text)).toEqual(['Three', 'Two', 'One']);
        // The points come newest first, so `points[1]` is "Two" and the cut keeps that turn and
        // the one before it.
        const cut = await copySession(source, cutAfter(source, points[1]!.id));
        await vi.waitFor(async () => expect(await textsOf(cut)).toEqual(['One', 'Two']));
        const whole = await forkSession(held(agent.id));
        await vi.waitFor(async () => expect(await textsOf(whole)).toEqual(['One', 'Two', 'Three']));
    });

    it('work in what is chosen in their source, from the first message on', async () => {
        const { id } = await start('app', 'codex');
        const modes = { permissionMode: 'read-only', modelMode: 'gpt-5.6-luna', effortLevel: 'low' };
        sessionSetAgentModes(id, modes);
        const copyId = await forkSession(held(id));
        // The modes have to stand both on the session and in its metadata, and at once when the
        // fork returns, so nothing is polled here.
        expect(held(copyId)).toMatchObject({ ...modes, metadata: modes });
    });

    it('are on offer only where the computer can make them', async () => {
        const { id } = await start();
        const state = storage.getState();
        // Both variants are built beside the store and never put into it, so each differs from
        // `state` in just the one condition under test.
        const offline = { ...state, machines: {} };
        const switchedOff = { ...state, settings: { ...state.settings, expResumeSession: false } };
        expect([state, offline, switchedOff].map((seen) => canForkSession(seen, held(id)))).toEqual([
            true,
            false,
            false,
        ]);
        expect(canForkSession(state, held((await start('app', 'kez')).id))).toBe(false);
    });
});
