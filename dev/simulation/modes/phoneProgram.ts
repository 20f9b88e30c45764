import { createRequire } from 'node:module';
import { join } from 'node:path';
import { build } from 'esbuild';
import type { RelayConnection } from '@/sync/relay/socket/relayConnection';
import type * as phoneApp from './phoneApp';

export type PhoneApp = typeof phoneApp;

/** What an app finds on its phone. */
export interface Device {
    /** Outlives the app. */
    kept: Map<string, string>;
    connect(): RelayConnection;
    fetch(url: string, init?: RequestInit): Promise<Response>;
}

export interface RunningApp {
    app: PhoneApp;
    setState(state: 'active' | 'background'): void;
    /** The system ends it: nothing that it has begun goes on. */
    end(): void;
}

type Start = (device: Device) => RunningApp;

const NAMES = ['require', 'module', 'window', 'globalThis', 'setTimeout', 'clearTimeout', 'fetch', 'console'];

let program: Promise<Start> | undefined;

/**
 * The app's store, connection and pending writes live as long as its process. Here every start runs the whole program
 * anew, with nothing in common with the other phones but its libraries.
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
    // The first app would wait for it in real time, and its course be another one.
    await load('libsodium-wrappers').ready;
    return (device) => start(run, load, device);
}

function start(run: (...values: unknown[]) => void, load: NodeJS.Require, device: Device): RunningApp {
    let isRunning = true;
    const later = (action: (...values: unknown[]) => void, wait?: number, ...values: unknown[]) =>
        setTimeout(() => isRunning && action(...values), wait);
    const require = (name: string) =>
        name === 'socket.io-client'
            ? { io: () => Object.assign(device.connect(), { io: { decoder: {} } }) }
            : load(name);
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
    // One that stands in no frame.
    return Object.assign(page, { parent: page });
}

/** The app tells much of what it does. */
const quiet = Object.fromEntries(['log', 'info', 'warn', 'error', 'debug'].map((level) => [level, () => {}]));
