/*
 * Brings a session to the point where its agent asks for permission. Most kinds become one tool
 * from `toolOf`, which `turn.use` asks for and completes. The kinds `changed` and `again` go
 * through `askFor`, which sends its own requests, because there the request and the recorded call
 * must be able to differ.
 */
import { finishedTool, type Tool } from '../../agent/toolbox';
import type { Turn } from '../../agent/turn';
import type { Session } from '../../session';
import { choice, type Scene } from '../scene';
import { PLAN } from './plan';

/**
 * Only the kinds that `toolOf` can build; `KINDS` has the two for `askFor` as well.
 */
type Kind = 'bash' | 'edit' | 'plan' | 'mcp' | 'codex';

const KINDS = ['bash', 'edit', 'plan', 'mcp', 'codex', 'changed', 'again'] as const;

function toolOf(kind: Kind, { toolbox, path }: Session): Tool {
    switch (kind) {
        case 'bash':
            return toolbox.run('git log --oneline -3', 'See the last commits');
        case 'edit':
            return toolbox.addLine('NOTES.md', '- asked first');
        case 'plan':
            return finishedTool('ExitPlanMode', { plan: PLAN }, 'Plan approved');
        case 'mcp':
            return finishedTool('mcp__files__search', { query: 'login' }, '3 files found');
        case 'codex': {
            const input = { command: ['bash', '-lc', 'git log -1'], cwd: path };
            return finishedTool('CodexBash', input, { text: 'done', structured: { stdout: 'done' } });
        }
    }
}

/** The commands for which a single call asks permission, while its record says `git status`. */
const REQUESTS = {
    // Something on the computer, such as a hook, may change a command after its record was written.
    changed: ['git push --force'],
    // A command that fails in its sandbox is asked for again, to run outside the sandbox.
    again: ['git status', 'git status --ignored'],
};

/**
 * Records one call and asks for each command in turn, stopping at the first no. For `again`, two
 * approvals lead to the result `Ran git status --ignored`.
 */
async function askFor(turn: Turn, commands: string[]): Promise<void> {
    const call = await turn.begin('Bash', { command: 'git status' });
    for (const [index, command] of commands.entries()) {
        const request = { tool: 'Bash', arguments: { command }, toolUseId: call.id };
        // The index keeps the requests apart, as `-0` and `-1` after the call's id, while
        // `toolUseId` ties both to the same call.
        const { approved } = await turn.host.answers.askPermission(`${call.id}-${index}`, request, turn.signal);
        // A refusal still finishes the call, as an error, so it does not stay open in the record.
        if (!approved) return turn.finish(call, { text: 'Refused', isError: true });
    }
    await turn.finish(call, { text: `Ran ${commands.at(-1)}` });
}

export const permission: Scene = {
    name: 'permission',
    usage: KINDS.join('|'),
    help: 'The agent asks for leave: for another command than its record tells (changed), or twice for one call (again)',
    run: async (computer, [given]) => {
        const kind = choice(given, KINDS);
        const session =
            kind === 'codex' ? await computer.startSession({ harness: 'codex' }) : await computer.idleSession();
        await session.begin(async (turn) => {
            // Leaving here also narrows `kind` to the five that `toolOf` accepts.
            if (kind === 'changed' || kind === 'again') return askFor(turn, REQUESTS[kind]);
            const outcome = await turn.use(toolOf(kind, session), { ask: true });
            await turn.say(outcome ? 'Thank you, that worked.' : 'All right, I leave it.');
        });
        return `Session ${session.id} waits for permission`;
    },
};
