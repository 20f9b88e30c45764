/*
 * Plays five sessions in a freshly made shop project, so that they show finished work, work in
 * progress and an open request. Each script is made from its session and gives back a function
 * that drives one turn through tool calls and text. `ask` starts a session and records the user's
 * message, and only then is the script set going on that session. The edits to the cart and the
 * order list rely on text that `createShop` writes, so both sides must change together. The tempo,
 * which is shared through the computer, is zero during all this and is put back at the end.
 */
import { finishedTool, type Tool } from '../../agent/toolbox';
import type { Script, Turn } from '../../agent/turn';
import type { Computer, SessionStart } from '../../computer';
import type { Session } from '../../session';
import { machine } from '../machine/machine';
import type { Scene } from '../scene';
import { createShop, ORDERS, ORDERS_TEST } from './workdayShop';

const MINUTE_MS = 60_000;

/**
 * Three cups cost 29.97, and a tenth off leaves 26.973, which `total` returns until it rounds.
 * `FAILURE` repeats the title and both amounts, so they have to change with this test.
 */
const ROUNDING_TEST = `
test('never asks for part of a cent', () => {
    expect(total([{ article: 'cup', price: 9.99, count: 3 }], 0.1)).toBe(26.97);
});`;

/** A test program prints its colours for a terminal. */
const paint = (colour: number) => (text: string) => `\u001B[${colour}m${text}\u001B[39m`;
const [red, green] = [paint(31), paint(32)];
/**
 * Code 22 ends only the bold weight and code 39 in `paint` only the colour, so one can wrap the
 * other without cutting it short.
 */
const bold = (text: string) => `\u001B[1m${text}\u001B[22m`;

const FAILURE = `
  ${green('✓')} adds up the lines
  ${red('✕')} never asks for part of a cent

  ${bold(red('● never asks for part of a cent'))}

    expect(${red('received')}).toBe(${green('expected')})

    Expected: ${green('26.97')}
    Received: ${red('26.973')}
`;

/**
 * Builds the finished call from its arguments. A `failure` that is not empty makes it a failed
 * run: `passed: 1` with `FAILURE` ends in `Tests: 1 failed, 1 passed`, while `passed: 2` alone
 * ends in `Tests: 2 passed`.
 */
function testRun(file: string, { passed, failure = '' }: { passed: number; failure?: string }): Tool {
    // Without a failure the first entry is empty, and the filter drops it, so that no comma stands
    // before the count.
    const counts = [failure && red('1 failed'), green(`${passed} passed`)].filter(Boolean).join(', ');
    const stdout = `${failure ? red('FAIL') : green('PASS')} ${file}\n${failure}\nTests: ${counts}`;
    const input = { command: `npm test -- ${file}` };
    if (!failure) return finishedTool('Bash', input, { text: stdout, structured: { stdout, stderr: '' } });
    // Claude Code puts all that a failed command has printed into its error.
    const text = `Exit code 1\n${stdout}`;
    return finishedTool('Bash', input, { text, structured: `Error: ${text}`, isError: true });
}

/**
 * The test comes before the mending, so the first run has one test that passes and one that fails,
 * and the second run has two that pass.
 */
const fixTotal =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.use(toolbox.read('src/cart.ts'));
        await turn.use(toolbox.addLine('src/cart.test.ts', ROUNDING_TEST));
        await turn.use(testRun('src/cart.test.ts', { passed: 1, failure: FAILURE }));
        await turn.say('`total` takes the discount off and never rounds. I will round once, at the very end.');
        // Rounds after the discount: 29.97 less a tenth, times 100, is about 2697.3, which becomes
        // 2697 cents and so 26.97. The second line brings its own indentation, because the
        // replaced text begins after that of the first line.
        const rounded = 'const cents = Math.round(sum * (1 - discount) * 100);\n    return cents / 100;';
        await turn.use(toolbox.edit('src/cart.ts', 'return sum - sum * discount;', rounded));
        await turn.use(testRun('src/cart.test.ts', { passed: 2 }));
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
        // The fence is indented by three spaces to stay inside the first step; at the margin it
        // would end the list before step 2.
        await turn.say(
            [
                '`login` posts name and password and hands back the token.',
                '',
                '| Answer | What happens |',
                '|---|---|',
                '| 200 | the token is returned |',
                '| other | "Wrong name or password" |',
                '',
                'So a server that is down looks like a typo. That is worth mending. To see it yourself:',
                '',
                '1. Send the shop to a server that is not there:',
                '   ```sh',
                '   cat > .env <<EOF',
                '   API_URL=http://localhost:9',
                '   EOF',
                '   ```',
                '2. Run `npm start`, and sign in with the right password.',
            ].join('\n'),
        );
    };

const waitForLogin =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.use(toolbox.read('src/login.ts'));
        // Repeats the text it replaces and adds to it, so the method stays in the request. The
        // limit is in milliseconds and must agree with the 30 seconds in the answer below.
        const limited = "method: 'POST', signal: AbortSignal.timeout(30_000),";
        await turn.use(toolbox.edit('src/login.ts', "method: 'POST',", limited));
        await turn.use(testRun('src/login.test.ts', { passed: 1 }));
        await turn.say(
            [
                '登录请求没有时间限制，所以网络慢的时候页面会一直等待。现在 **30 秒**后请求会停止，用户可以重试。',
                '',
                '| 文件 | 修改 | 测试结果 |',
                '|---|---|---|',
                '| `login.ts` | 添加超时 | 全部通过 |',
                '| `login.test.ts` | 没有修改 | 全部通过 |',
            ].join('\n'),
        );
    };

const FINDING = `**Two** places draw a row for every order:

- \`${ORDERS}\` has no window at all
- \`Row\` measures itself each time`;

/**
 * Plays a sub-agent inside an `Agent` call. What happens in `during` gets `within`, which ties the
 * reading and the finding to that call and not to the main conversation. The finding appears
 * twice, as the sub-agent's last words and as the result of the call.
 */
async function searchList(turn: Turn, { toolbox }: Session): Promise<void> {
    const input = {
        description: 'Find what draws the rows',
        prompt: 'Find out what draws the rows of the order list.',
    };
    const content = [{ type: 'text', text: FINDING }];
    const structured = { status: 'completed', prompt: input.prompt, content, totalTokens: 12_345 };
    await turn.use(finishedTool('Agent', input, { text: FINDING, structured }), {
        during: async (within) => {
            await turn.use(toolbox.read(ORDERS), { within });
            await turn.say(FINDING, within);
        },
    });
}

const WINDOW_TEST = `
test('draws no more rows than fit on the screen', () => {
    expect(OrderList({ orders: manyOrders(5_000) }).length).toBeLessThan(40);
});`;

const STEPS = ['Measure the list with 5,000 orders', 'Draw only the rows on the screen', 'Measure again'];

/**
 * This script does not come to a finished answer: its last call is begun without a result, and the
 * turn then stays as it is. That shows a session at work.
 */
const smoothList =
    (session: Session): Script =>
    async (turn) => {
        const { toolbox } = session;
        await turn.use(toolbox.look('git ls-files src', 'Find the list'));
        await searchList(turn, session);
        const statuses = ['completed', 'in_progress', 'pending'];
        // Statuses are matched to `STEPS` by position, so the first step is completed, the second
        // in progress and the third pending. A fourth step would need a fourth status, or its own
        // would be undefined.
        const todos = STEPS.map((content, step) => ({ content, status: statuses[step] }));
        await turn.use(finishedTool('TodoWrite', { todos }, 'Todos have been modified'));
        await turn.say('All 5,000 rows are drawn at once. I am putting a window over them.');
        await turn.use(toolbox.edit(ORDERS, 'orders.map(', 'orders.slice(...useWindow(orders.length)).map('));
        await turn.use(toolbox.addLine(ORDERS_TEST, WINDOW_TEST));
        await turn.begin('Bash', { command: 'npm run bench -- orders' });
        await turn.stay();
    };

const releaseNotes =
    ({ toolbox }: Session): Script =>
    async (turn) => {
        await turn.say('I will write them from the commits. May I read the log?');
        const log = await turn.use(toolbox.run('git log --oneline', 'List the commits'), { ask: true });
        // A missing outcome means that the user said no. The script then ends with a request for
        // the facts and leaves the changelog alone.
        if (!log) return turn.say('All right. Tell me what has changed, and I will write it up.');
        await turn.use(toolbox.addLine('CHANGELOG.md', '- There is a cart, and it adds up.'));
        await turn.say('The notes are in `CHANGELOG.md`.');
    };

/**
 * Starts a session in the shop and writes the user's message into its record, without playing an
 * answer. The time is counted back from now: 95 minutes ago is 5,700,000 ms less than the present.
 */
async function ask(computer: Computer, start: SessionStart, minutesAgo: number, text: string): Promise<Session> {
    const metadata = { lastMeaningfulMessageAt: Date.now() - minutesAgo * MINUTE_MS };
    // `start` may replace the path, but not the metadata, which is spread last.
    const session = await computer.startSession({ path: 'shop', ...start, metadata });
    session.mode = 'acceptEdits';
    await session.record.append([{ role: 'user', content: { type: 'text', text } }]);
    return session;
}

export const workday: Scene = {
    name: 'workday',
    help: 'A day of work: a session that asks, one at work, one with edits to review, one of Kez',
    run: async (computer) => {
        // Goes first, because it deletes the project of an earlier run, and the sessions below
        // start in that directory.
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
            const slow = await ask(
                computer,
                { title: '修复登录页面在慢速网络下的超时问题' },
                40,
                '登录页面在慢速网络下总是超时，请修复。',
            );
            await slow.play(waitForLogin(slow));
            const cart = await ask(
                computer,
                { title: 'Round the cart total' },
                18,
                'The cart shows 26.973 euros. Fix it.',
            );
            await cart.play(fixTotal(cart));
            const list = await ask(computer, { title: 'Make the order list smooth' }, 4, 'The order list stutters.');
            // Not awaited, since the script stays in its turn with a call still open, and the
            // scene has another session to start.
            void list.play(smoothList(list));
            const notes = await ask(
                computer,
                { harness: 'codex', title: 'Write the release notes' },
                1,
                'Write the release notes.',
            );
            // Uses `begin` where the finished sessions use `play`, because this script stops at a
            // permission that the user has yet to give.
            await notes.begin(releaseNotes(notes));
            // Comes after the last start, so that the commands that follow mean the cart session.
            computer.choose(cart);
        } finally {
            // Runs after a failure too; otherwise later scenes on this computer would be left
            // without pauses.
            pace.tempo = tempo;
        }
        return 'Five sessions in ~/shop; one of them waits for you';
    },
};
