import type { Metadata } from '@/wire/metadata';
import type { RecordSeal } from '../../computer/accountKeys';
import { Machine } from '../../computer/machine';
import { commandLineMachineMetadata } from '../../computer/records/machineMetadata';
import type { Harness } from '../../computer/records/sessionMetadata';
import type { Account } from '../../relay/accountContext';

/** Starts an agent and gives its session. */
type Launch = (harness: Harness, given: Partial<Metadata>) => Promise<string>;

const LAUNCH_MS = 300;

/** The computer of all sessions: it starts what phones ask for, and copies conversations. */
export class ModeComputer {
    private readonly machine: Machine;
    private copies = 0;

    constructor(
        { machines }: Account,
        private readonly seal: RecordSeal,
        private readonly launch: Launch,
    ) {
        this.machine = new Machine('m1', 'commandLine', seal, machines);
    }

    async begin(): Promise<void> {
        await this.machine.register(commandLineMachineMetadata('/home/ada'));
        this.machine.connect(async (name, params) => {
            const answer = await this.answer(name, (await this.seal.open(params)) as Record<string, string>);
            return answer ? { ok: true, result: await this.seal.seal(answer) } : { ok: false, error: 'Unknown' };
        });
    }

    private async answer(name: string, given: Record<string, string>): Promise<object | null> {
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
                const metadata = Object.fromEntries(Object.entries(modes).filter(([, value]) => value !== undefined));
                return { type: 'success', sessionId: await this.launch(agent as Harness, metadata) };
            }
            default:
                return null;
        }
    }
}
