import { finishedTool, type Tool } from '../../agent/toolbox';
import type { Session } from '../../session';
import { choice, type Scene } from '../scene';
import { PLAN } from './plan';

type Kind = 'bash' | 'edit' | 'plan' | 'mcp' | 'codex';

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

export const permission: Scene = {
    name: 'permission',
    usage: 'bash|edit|plan|mcp|codex',
    help: 'The agent asks for leave; answer with each button, also from a second phone',
    run: async (computer, [given]) => {
        const kind = choice(given, ['bash', 'edit', 'plan', 'mcp', 'codex']);
        const session =
            kind === 'codex' ? await computer.startSession({ harness: 'codex' }) : await computer.idleSession();
        await session.begin(async (turn) => {
            const outcome = await turn.use(toolOf(kind, session), { ask: true });
            await turn.say(outcome ? 'Thank you, that worked.' : 'All right, I leave it.');
        });
        return `Session ${session.id} waits for permission`;
    },
};
