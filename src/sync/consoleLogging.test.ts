/*
 * Replaces the console's methods and `fetch` with recorders, plays a start of the app on freshly
 * loaded modules, and checks what is printed, kept in the log and sent. The recorders must be in
 * place before `start` runs, because `initConsoleLogging` binds whatever console methods it finds
 * at that moment.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { appManifest } from '@/platform/app/appManifest';
import { loadAppConfig } from './appConfig';

const LEVELS = ['log', 'info', 'warn', 'error', 'debug'] as const;
const original = { ...console };
let printed: unknown[][];
let sent: { url: string; line: Record<string, unknown> }[];

beforeEach(() => {
    // Module state such as `isStarted` would otherwise outlive a test, and the next
    // `initConsoleLogging` would return at once.
    vi.resetModules();
    printed = [];
    sent = [];
    for (const level of LEVELS) console[level] = (...values: unknown[]) => void printed.push([level, ...values]);
    vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
        sent.push({ url, line: JSON.parse(body) });
        // Rejects only after recording, so that each send in these tests also meets an unreachable
        // server.
        throw new Error('unreachable');
    });
});
afterEach(() => {
    Object.assign(console, original);
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
});

/** Plays a new start of the app. */
async function start(settings = {}) {
    // Imported after the reset, so that the settings go to the same module instances that
    // `consoleLogging` then loads.
    const { accountStore, installationStore } = await import('@/platform/storage/keyValueStore');
    accountStore.set('local-settings', JSON.stringify(settings));
    installationStore.set('log-server-url', 'http://logs.example');
    const { initConsoleLogging, setConsoleOutputEnabled } = await import('./consoleLogging');
    const { log } = await import('@/log');
    initConsoleLogging();
    // Wrapping the console twice would keep and send each warning twice, and the exact lists below
    // would fail.
    initConsoleLogging();
    expect(printed.pop()?.[1]).toMatch(/^\[ConsoleLogging\] Initialized/);
    printed = [];
    return { log, setConsoleOutputEnabled };
}

it('while output is off, only warnings and errors are printed, kept and sent', async () => {
    const { log, setConsoleOutputEnabled } = await start();
    const unread = { toString: vi.fn(), toJSON: vi.fn() };
    console.log(unread);
    console.warn('low', { token: 'hush', left: 2 }, null);
    expect(unread.toString).not.toHaveBeenCalled();
    expect(printed).toEqual([['warn', 'low', { token: 'hush', left: 2 }, null]]);
    expect(log.getLogs()).toEqual(['[warn] low {token: [hidden], left: 2} null']);
    expect(sent).toEqual([
        {
            url: 'http://logs.example/logs',
            line: {
                timestamp: expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
                level: 'warn',
                message: 'low {token: [hidden], left: 2} null',
                source: 'mobile',
                platform: 'android',
            },
        },
    ]);

    setConsoleOutputEnabled(true);
    log.log('once');
    // Skips the warning that was kept above. What is left shows that a line written through `log`
    // is kept a single time.
    expect(log.getLogs().slice(1)).toEqual(['once']);
});

it('speaks from the start for whoever has asked for it', async () => {
    const { log } = await start({ consoleLoggingEnabled: true });
    console.debug('detail');
    expect(log.getLogs()).toEqual(['[debug] detail']);
});

it('the configuration of the running code wins, and a broken manifest is passed over', () => {
    const native = vi.spyOn(appManifest, 'native');
    native.mockReturnValue(JSON.stringify({ extra: { app: { consoleLoggingDefault: true, more: 1 } } }));
    expect(loadAppConfig()).toEqual({ consoleLoggingDefault: false, more: 1 });
    // Parsing this text throws, so the source counts as empty and only the build configuration is
    // left.
    native.mockReturnValue('{');
    expect(loadAppConfig()).toEqual({ consoleLoggingDefault: false });
    expect(printed).toContainEqual(['warn', expect.stringContaining('native manifest'), expect.any(Error)]);
});
