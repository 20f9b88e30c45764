/*
 * Answers the calls that phones make to machine `m1`. `begin` registers the machine with the relay
 * and connects a handler that opens the sealed parameters, passes them to `answer` and seals the
 * reply. Forks are answered at once with a made-up conversation id, while starting and resuming
 * wait a moment and are then left to the `Launches` that the owner passes in.
 */
import type { Harness } from '@/constants/harnesses';
import type { Metadata } from '@/wire/metadata';
import type { RecordSeal } from '../../computer/accountKeys';
import { Machine } from '../../computer/machine';
import { commandLineMachineMetadata } from '../../computer/records/machineMetadata';
import type { Account } from '../../relay/accountContext';

interface Launches {
    /** Starts an agent and returns the id of its session. */
    launch(harness: Harness, given: Partial<Metadata>): Promise<string>;
    /** Continues a session that has ended and returns its id, which may be a new one. */
    resume(sessionId: string): Promise<string>;
}

/**
 * Time that passes before a start or a resume is handed to `Launches`, so the calling phone has to
 * wait at least this long for its session id.
 */
const LAUNCH_MS = 300;

/** The computer on which all sessions run. It starts and resumes agents for the phones, and copies conversations. */
export class ModeComputer {
    private readonly machine: Machine;
    private copies = 0;

    constructor(
        { machines }: Account,
        private readonly seal: RecordSeal,
        private readonly launches: Launches,
    ) {
        this.machine = new Machine('m1', 'commandLine', seal, machines);
    }

    async begin(): Promise<void> {
        await this.machine.register(commandLineMachineMetadata('/home/ada'));
        // `answer` returns null for a name it does not know. Such a call fails with a plain error,
        // while an answered one returns its result sealed like the parameters.
        this.machine.connect(async (name, params) => {
            const answer = await this.answer(name, (await this.seal.open(params)) as Record<string, string>);
            return answer ? { ok: true, result: await this.seal.seal(answer) } : { ok: false, error: 'Unknown' };
        });
    }

    private async answer(name: string, given: Record<string, string>): Promise<object | null> {
        // The counter rises with every call, not just with forks. Ids may therefore skip numbers
        // but do not repeat: after one start, the first fork gets `copy2`.
        const id = `copy${++this.copies}`;
        switch (name) {
            case 'claude-fork-session':
                return { type: 'success', newClaudeSessionId: id };
            case 'codex-fork-thread':
                return { type: 'success', newCodexThreadId: id };
            case 'spawn-jorvi-session': {
                await new Promise((resolve) => setTimeout(resolve, LAUNCH_MS));
                const { agent, permissionMode, modelMode, effortLevel } = given;
                const modes = { permissionMode, modelMode, effortLevel };
                // Modes that the phone did not name are dropped, so they are absent from the
                // metadata instead of present as undefined.
                const metadata = Object.fromEntries(Object.entries(modes).filter(([, value]) => value !== undefined));
                return { type: 'success', sessionId: await this.launches.launch(agent as Harness, metadata) };
            }
            case 'resume-jorvi-session':
                await new Promise((resolve) => setTimeout(resolve, LAUNCH_MS));
                return { type: 'success', sessionId: await this.launches.resume(given.sessionId!) };
            default:
                return null;
        }
    }
}
