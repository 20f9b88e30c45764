/*
 * Reads the app's routes from disk and builds a table of named screens, each with an address and
 * the words by which its data can be recognised. `furnish` runs the scenes first and then takes
 * the ids of sessions, documents and people from the account they filled, so the table holds only
 * for that account. To see a screen, go to its `path` with `visit`, run `reach` if there is one,
 * and wait for `shows` with `inSight`.
 */
import { readdirSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { openTestAccount } from '../../../dev/computer/testAccount';
import type { Local } from '../../../dev/startLocal';

export interface Screen {
    /**
     * Tells screens apart where the path cannot: "home", "permission", "working", "kez" and
     * "message" all start at "/".
     */
    name: string;
    path: string;
    /** Words that stand on the screen once its data has arrived. */
    shows: string | RegExp;
    /** What a person does to get there from the path. */
    reach?(page: Page): Promise<void>;
}

/** Every route of the app as its file names it, such as "/session/[id]/info". */
export const ROUTES = readdirSync('src/routes/(app)', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.tsx') && !file.endsWith('_layout.tsx'))
    .map((file) => `/${file.replaceAll('\\', '/').replace(/\/?(index)?\.tsx$/, '')}`);

/**
 * Drops hidden matches before it takes the first, since the same words may also stand in a part of
 * the page that is not shown. The locator is lazy, so nothing is searched until it is used.
 */
export const inSight = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first();

/** Goes to an address as the browser's history does, which is quicker than loading the app again. */
export async function visit(page: Page, path: string): Promise<void> {
    // `pushState` fires no event of its own, so the `popstate` is sent by hand to make the app
    // read the new address. This resolves before the screen is drawn, so wait for its words
    // afterwards.
    await page.evaluate((address) => {
        history.pushState(null, '', address);
        dispatchEvent(new PopStateEvent('popstate'));
    }, path);
}

const press = (name: string | RegExp) => (page: Page) => page.getByRole('button', { name }).last().click();

/** Fills the account with a day of work, friends and documents. Returns the screens on which they are seen. */
export async function furnish(local: Local): Promise<Screen[]> {
    for (const scene of ['workday', 'social', 'artifacts', 'usage hours']) await local.command(scene);
    const { computer, relay } = local;
    const cart = `/session/${(await computer.session()).id}`;
    // Throws here if the account holds no documents, so the scenes must have run before.
    const document = computer.account.artifacts.list().at(-1)!.id;
    const grace = (await openTestAccount(relay, 'grace')).account.id;
    const at = (name: string, path: string, shows: Screen['shows'], reach?: Screen['reach']) => ({
        name,
        path,
        shows,
        reach,
    });
    // The file's path travels as base64 and is then escaped for the address: "src/cart.ts" becomes
    // "c3JjL2NhcnQudHM=", and its last sign "%3D".
    return [
        at('home', '/', 'Round the cart total'),
        at('session', cart, 'Commit it'),
        at('permission', '/', 'git log --oneline', press(/^Write the release notes/)),
        at('working', '/', 'Measure again', press(/^Make the order list smooth/)),
        at('kez', '/', 'That is worth mending', press(/^How sign-in works/)),
        at('message', '/', 'git ls-files src', async (page) => {
            // The session is opened first, and the message from within it. The wait for the page
            // matters because the words looked for may already stand on the session's button.
            await press(/^Make the order list smooth/)(page);
            await press(/git ls-files src|Find the list/)(page);
            await page.getByTestId('message-page').waitFor();
        }),
        at('info', `${cart}/info`, 'Archive'),
        at('changes', `${cart}/changes`, 'cart.ts'),
        at('files', `${cart}/files`, 'cart.test.ts'),
        at('file', `${cart}/file?path=${encodeURIComponent(btoa('src/cart.ts'))}`, 'cents'),
        at('history', '/session/recent', 'Today'),
        at('new', '/new', '~/shop'),
        at('machine', `/machine/${computer.machine.id}`, 'Daemon'),
        at('troubleshoot', '/troubleshoot', "Ada's laptop"),
        at('inbox', '/inbox', '@grace'),
        at('friends', '/friends', '@margaret'),
        at('search', '/friends/search', '@edsger', (page) => page.getByRole('textbox').last().fill('eds')),
        at('user', `/user/${grace}`, 'Writes compilers'),
        at('documents', '/artifacts', 'Release checklist'),
        at('document', `/artifacts/${document}`, 'Tag the commit'),
        at('edit', `/artifacts/edit/${document}`, 'CONTENT'),
        at('write', '/artifacts/new', 'CONTENT'),
        at('changelog', '/changelog', 'Your agents in your pocket'),
        at('settings', '/settings', 'Appearance'),
        at('account', '/settings/account', 'Logout'),
        at('appearance', '/settings/appearance', 'Theme'),
        at('agents', '/settings/agents', 'Codex'),
        at('language', '/settings/language', 'Polski'),
        at('usage', '/settings/usage', 'Total Tokens'),
        at('voice', '/settings/voice', 'Playback engine'),
        at('connect', '/settings/connect/claude', 'jorvi connect claude'),
        at('first-settings', '/onboarding/settings', 'Server'),
        at('server', '/server', 'Server URL'),
        at('terminal', `/terminal?${'A'.repeat(43)}`, 'Accept Connection'),
        at('terminal-connect', '/terminal/connect', 'Terminal'),
        at('restore', '/restore', /secret key/i),
        at('secret-key', '/restore/manual', /secret key/i),
    ];
}
