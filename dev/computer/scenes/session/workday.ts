import { rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { finishedTool } from '../../agent/toolbox';
import type { Script } from '../../agent/turn';
import type { Computer, SessionStart } from '../../computer';
import { createCleanRepository, Repository } from '../../scratch/repository';
import type { Session } from '../../session';
import { machine } from '../machine/machine';
import type { Scene } from '../scene';

const MINUTE_MS = 60_000;

const CART = `export interface Line {
    article: string;
    price: number;
    count: number;
}

/** What the customer pays, in euros. */
export function total(lines: Line[], discount = 0): number {
    const sum = lines.reduce((sum, line) => sum + line.price * line.count, 0);
    return sum - sum * discount;
}
`;
const CART_TEST = `import { total } from '../cart';

test('adds up the lines', () => {
    expect(total([{ article: 'tea', price: 4, count: 2 }])).toBe(8);
});
`;
const ROUNDING_TEST = `
test('never asks for part of a cent', () => {
    expect(total([{ article: 'cup', price: 9.99, count: 3 }], 0.1)).toBe(26.97);
});`;

const fixTotal =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.use(toolbox.read('src/cart.ts'));
        await turn.say('`total` takes the discount off and never rounds. I will round once, at the very end.');
        const rounded = 'const cents = Math.round(sum * (1 - discount) * 100);\n    return cents / 100;';
        await turn.use(toolbox.edit('src/cart.ts', 'return sum - sum * discount;', rounded));
        await turn.use(toolbox.addLine('src/cart.test.ts', ROUNDING_TEST));
        await turn.use(toolbox.look('git diff --stat', 'See the change'));
        await turn.say(
            [
                'The cart now shows **26.97** for three cups at 10 % off.',
                '',
                '- `src/cart.ts` rounds to whole cents, after the discount',
                '- `src/cart.test.ts` has a test for that order',
                '<options>',
                '    <option>Show me the diff</option>',
                '    <option>Commit it</option>',
                '</options>',
            ].join('\n'),
        );
    };

const explainLogin =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.use(toolbox.read('src/login.ts'));
        await turn.say(
            [
                '`login` posts name and password and hands back the token.',
                '',
                '| Answer | What happens |',
                '|---|---|',
                '| 200 | the token is returned |',
                '| anything else | "Wrong name or password" |',
                '',
                'So a server that is down looks like a typo. That is worth mending.',
            ].join('\n'),
        );
    };

const STEPS = ['Measure the list with 5,000 orders', 'Draw only the rows on the screen', 'Measure again'];

const smoothList =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.use(toolbox.look('git ls-files src', 'Find the list'));
        const statuses = ['completed', 'in_progress', 'pending'];
        const todos = STEPS.map((content, step) => ({ content, status: statuses[step] }));
        await turn.use(finishedTool('TodoWrite', { todos }, 'Todos have been modified'));
        await turn.say('All 5,000 rows are drawn at once. I am putting a window over them.');
        await turn.begin('Bash', { command: 'npm run bench -- orders' });
        await turn.stay();
    };

const releaseNotes =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.say('I will write them from the commits. May I read the log?');
        const log = await turn.use(toolbox.run('git log --oneline', 'List the commits'), { ask: true });
        if (!log) return turn.say('All right. Tell me what has changed, and I will write it up.');
        await turn.use(toolbox.addLine('CHANGELOG.md', '- There is a cart, and it adds up.'));
        await turn.say('The notes are in `CHANGELOG.md`.');
    };

async function ask(computer: Computer, start: SessionStart, minutesAgo: number, text: string): Promise<Session> {
    const metadata = { lastMeaningfulMessageAt: Date.now() - minutesAgo * MINUTE_MS };
    const session = await computer.startSession({ path: 'shop', ...start, metadata });
    session.mode = 'acceptEdits';
    await session.record.append([{ role: 'user', content: { type: 'text', text } }]);
    return session;
}

async function createShop({ scratch }: Computer): Promise<void> {
    // Projects are often on another disk, behind a link. Git then reports another path than the agents do.
    const place = join('disk', 'shop');
    const path = join(scratch.home, place);
    const link = join(scratch.home, 'shop');
    // The scene may have been played before, and its changes would be in the way.
    rmSync(path, { recursive: true, force: true });
    rmSync(link, { force: true });
    const files = { 'src/cart.ts': CART, 'src/cart.test.ts': CART_TEST };
    const shop = await createCleanRepository(scratch, place).catch((error) => {
        if (scratch.hasGit) throw error;
    });
    if (shop) await shop.commit('Add a cart', files);
    else new Repository(scratch, path).write(files);
    // On Windows only an administrator may make other links than junctions.
    symlinkSync(path, link, 'junction');
}

export const workday: Scene = {
    name: 'workday',
    help: 'A day of work: a session that asks, one at work, one with edits to review, one of Kez',
    run: async (computer) => {
        await createShop(computer);
        await machine.run(computer, ['kez']);
        // Everything that happened earlier in the day is played without pauses.
        const { pace } = computer;
        const { tempo } = pace;
        pace.tempo = 0;
        try {
            const login = await ask(
                computer,
                { harness: 'kez', title: 'How sign-in works' },
                95,
                'How does sign-in work?',
            );
            await login.play(explainLogin(login));
            const cart = await ask(
                computer,
                { title: 'Round the cart total' },
                18,
                'The cart shows 26.973 euros. Fix it.',
            );
            await cart.play(fixTotal(cart));
            const list = await ask(computer, { title: 'Make the order list smooth' }, 4, 'The order list stutters.');
            void list.play(smoothList(list));
            const notes = await ask(
                computer,
                { harness: 'codex', title: 'Write the release notes' },
                1,
                'Write the release notes.',
            );
            await notes.begin(releaseNotes(notes));
            computer.choose(cart);
        } finally {
            pace.tempo = tempo;
        }
        return 'Four sessions in ~/shop; one of them waits for you';
    },
};
