/*
 * Checks that tabs reach stops four columns apart, in Markdown code as well as in a command and
 * its output, and that copied code still has its real tabs.
 */
import { expect, test } from 'vitest';
import { finishedTool } from '../../dev/computer/agent/toolbox';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();

// The phone draws a tab narrower than a letter.

test('code keeps its columns, and is copied with its tabs', async () => {
    const phone = await startSignedIn('/gallery?section=Markdown');
    const code = 'func f() {\n\tif x {\n\t\treturn // 日本\tx\n\t}\n}';
    await phone.type('Try some Markdown', `Write \`a\tb\`:\n\n\`\`\`go\n${code}\n\`\`\``);
    await phone.shows('a   b', 'return');
    // A wide letter takes two columns. Indent 8, ten letters and 日本 make 8 + 10 + 4 = 22, so this
    // tab becomes two spaces, up to 24.
    expect(phone.texts().join('')).toContain('func f() {\n    if x {\n        return // 日本  x\n    }\n}');
    await phone.press('Copy');
    await expect.poll(() => phone.copied).toEqual([code]);
});

test('a command and its output keep their columns', async () => {
    const session = await local.computer.startSession();
    const output = '\u001B[32mok\u001B[0m\tshop/cart\t0.3s\n12K\t./src';
    await session.begin((turn) => turn.use(finishedTool('Bash', { command: "sort -t'\t'" }, output)).then(() => {}));
    const phone = await startSignedIn(`/session/${session.id}`);
    await phone.press("sort -t' '");
    await phone.shows('12K');
    const drawn = phone.texts().join('');
    expect(drawn).toContain("sort -t'    '");
    // Colour codes take no columns: two spaces bring ok from 2 to 4, and three bring shop/cart
    // from 13 to 16.
    expect(drawn).toContain('ok  shop/cart   0.3s\n12K ./src');
});
