import { createRequire } from 'node:module';
import { join } from 'node:path';
import { build } from 'esbuild';
import type { RelayConnection } from '@/sync/relay/socket/relayConnection';
import type * as phoneApp from './phoneApp';

export type PhoneApp = typeof phoneApp;

/** What the phone offers to its app. */
export interface Device {
    /** The app's storage, which is still there at the app's next start. */
    kept: Map<string, string>;
    connect(): RelayConnection;
    fetch(url: string, init?: RequestInit): Promise<Response>;
}

export interface RunningApp {
    app: PhoneApp;
    setState(state: 'active' | 'background'): void;
    /** The system ends the app, and nothing that the app has begun goes on. */
    end(): void;
}

type Start = (device: Device) => RunningApp;

const NAMES = ['require', 'module', 'window', 'globalThis', 'setTimeout', 'clearTimeout', 'fetch', 'console'];

let program: Promise<Start> | undefined;

/**
 * The app keeps its store, connection and pending writes in modules, for as long as its process lives. So each start of
 * an app runs the whole bundle anew, which shares only libraries with the other phones.
 */
export function loadPhoneProgram(): Promise<Start> {
    program ??= buildProgram();
    return program;
}

async function buildProgram(): Promise<Start> {
    const root = process.cwd();
    const { outputFiles } = await build({
        absWorkingDir: root,
        entryPoints: ['dev/simulation/modes/phoneApp.ts'],
        bundle: true,
        write: false,
        platform: 'node',
        format: 'cjs',
        target: 'node20',
        packages: 'external',
        alias: { '@': join(root, 'src') },
        resolveExtensions: ['.web.ts', '.web.tsx', '.ts', '.tsx', '.mjs', '.js', '.json'],
        jsx: 'automatic',
        logLevel: 'warning',
    });
    const run = new Function(...NAMES, outputFiles[0]!.text) as (...values: unknown[]) => void;
    const load = createRequire(join(root, 'package.json'));
    // Loaded now, because the first app would have to wait for this library in real time, and its course would be
    // another one than that of later apps with the same seed.
    await load('libsodium-wrappers').ready;
    return (device) => start(run, load, device);
}

function start(run: (...values: unknown[]) => void, load: NodeJS.Require, device: Device): RunningApp {
    let isRunning = true;
    const later = (action: (...values: unknown[]) => void, wait?: number, ...values: unknown[]) =>
        setTimeout(() => isRunning && action(...values), wait);
    const require = (name: string) => (name === 'socket.io-client' ? { io: () => device.connect() } : load(name));
    const hooks: { ombrixTest?: { setAppState(state: string): void } } = {};
    const module = { exports: {} };
    const world = { crypto: globalThis.crypto, performance: globalThis.performance };
    const globals = Object.assign(hooks, world);
    run(require, module, browserWindow(device.kept), globals, later, clearTimeout, device.fetch, quiet);
    const app = module.exports as PhoneApp;
    return {
        app,
        setState: (state) => hooks.ombrixTest!.setAppState(state),
        end: () => {
            isRunning = false;
            app.sync.close();
        },
    };
}

function browserWindow(kept: Map<string, string>) {
    const localStorage = {
        get length() {
            return kept.size;
        },
        key: (index: number) => [...kept.keys()][index] ?? null,
        getItem: (key: string) => kept.get(key) ?? null,
        setItem: (key: string, value: string) => void kept.set(key, value),
        removeItem: (key: string) => void kept.delete(key),
    };
    const screen = { width: 400, height: 800 };
    const page = { localStorage, navigator: { languages: ['en'] }, screen, addEventListener: () => {} };
    // A page that is in no frame is its own parent.
    return Object.assign(page, { parent: page });
}

/** A console that swallows the app's log. */
const quiet = Object.fromEntries(['log', 'info', 'warn', 'error', 'debug'].map((level) => [level, () => {}]));
