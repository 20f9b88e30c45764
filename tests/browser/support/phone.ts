import { mkdirSync } from 'node:fs';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { chosenBrowser } from '../../../scripts/chromium.mjs';

let browser: Promise<Browser> | undefined;

/** One browser for each test process; every phone is a context of its own, with its own storage. */
function launch(): Promise<Browser> {
    browser ??= chromium.launch({
        ...chosenBrowser(),
        args: [
            '--disable-quic',
            '--disable-background-networking',
            '--disable-component-update',
            '--disable-sync',
            // The browser's own microphone, which beeps and needs no permission.
            '--use-fake-device-for-media-stream',
            '--use-fake-ui-for-media-stream',
        ],
    });
    return browser;
}

/** Closes the browser with every phone in it. The next phone gets a new browser. */
export async function closeBrowser(): Promise<void> {
    const closing = browser;
    browser = undefined;
    await (await closing)?.close();
}

export interface PhoneOptions {
    theme?: 'light' | 'dark';
    size?: { width: number; height: number };
    /** The device's language, as a browser names it. */
    locale?: string;
    /** How large the system draws letters, as a factor of their usual size. */
    letters?: number;
    /** The account that the device holds from an earlier start. */
    credentials?: { token: string; secret: string };
}

export const PHONE = { width: 412, height: 915 };
export const TABLET = { width: 1280, height: 800 };

export interface Phone {
    page: Page;
    context: BrowserContext;
    /** Errors that the page threw or logged since the phone was opened. */
    errors: string[];
    /** Calls a hook that the browser twins of the platform offer to tests, to play the phone. */
    play(hook: string, ...values: unknown[]): Promise<unknown>;
    /** Saves a picture to look at under tests/browser/pictures. */
    picture(name: string): Promise<void>;
    /** Saves one picture in dark and one in light. The phone then stays light. */
    pictures(name: string): Promise<void>;
    close(): Promise<void>;
}

type Played = { ombrixTest?: Record<string, (...given: unknown[]) => unknown> };

/** Waits for the hook, because it exists only once the app has loaded its facility. */
async function play(page: Page, hook: string, values: unknown[]): Promise<unknown> {
    await page.waitForFunction((name) => name in ((globalThis as Played).ombrixTest ?? {}), hook);
    return page.evaluate((call) => (globalThis as Played).ombrixTest![call.hook]!(...call.values), { hook, values });
}

function signedIn(url: string, credentials: PhoneOptions['credentials']) {
    if (!credentials) return undefined;
    const localStorage = [{ name: 'secure/auth_credentials', value: JSON.stringify(credentials) }];
    return { cookies: [], origins: [{ origin: new URL(url).origin, localStorage }] };
}

/** A browser has no such setting for texts, so they are enlarged one by one, and the app is told of the size. */
async function enlargeLetters(context: BrowserContext, letters: number): Promise<void> {
    await context.route(/\.js$/, async (route) => {
        const response = await route.fetch();
        const body = (await response.text()).replaceAll('fontScale:1', `fontScale:${letters}`);
        await route.fulfill({ response, body });
    });
    const texts =
        '[dir="auto"]:not([dir="auto"] *, [data-testid^="diff-"] *, [data-testid="file-lines"] *, [aria-hidden]:not([data-testid]) > *)';
    await context.addInitScript((rule) => {
        const style = document.createElement('style');
        style.textContent = rule;
        document.addEventListener('DOMContentLoaded', () => document.head.append(style));
    }, `${texts}, textarea { zoom: ${letters} }`);
}

/** The pictures are for people who want to see what the flows show. Nothing compares them. */
const takesPictures = process.env.OMBRIX_PICTURES === '1';

export async function openPhone(url: string, options: PhoneOptions = {}): Promise<Phone> {
    const context = await (await launch()).newContext({
        viewport: options.size ?? PHONE,
        colorScheme: options.theme ?? 'light',
        hasTouch: true,
        locale: options.locale ?? 'en-US',
        storageState: signedIn(url, options.credentials),
    });
    // Developer screens, such as the gallery, open in this build too.
    await context.addInitScript('globalThis.ombrixDeveloperScreens = true');
    if (options.letters) await enlargeLetters(context, options.letters);
    const page = await context.newPage();
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(error.message));
    page.on('console', (message) => {
        if (message.type() === 'error') errors.push(message.text());
    });
    const picture = async (name: string) => {
        if (!takesPictures) return;
        mkdirSync('tests/browser/pictures', { recursive: true });
        await page.screenshot({ path: `tests/browser/pictures/${name}.png` });
    };
    await page.goto(url);
    return {
        page,
        context,
        errors,
        play: (hook, ...values) => play(page, hook, values),
        picture,
        pictures: async (name) => {
            if (!takesPictures) return;
            for (const colorScheme of ['dark', 'light'] as const) {
                await page.emulateMedia({ colorScheme });
                await page.waitForTimeout(300);
                await picture(`${name}-${colorScheme}`);
            }
        },
        close: () => context.close(),
    };
}
