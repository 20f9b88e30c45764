import { readFileSync } from 'node:fs';
import { type Context, createContext, runInContext } from 'node:vm';

/** A value on its way to another thread. */
interface Handle {
    kind: string;
    value: unknown;
}

const mapValues = (record: unknown, map: (handle: Handle) => unknown) =>
    Object.fromEntries(Object.entries(record as Record<string, Handle>).map(([key, handle]) => [key, map(handle)]));

/** A worklet arrives as its source text and a copy of what it uses: whatever else it names is missing there. */
function unpack({ kind, value }: Handle, runtime: Context): unknown {
    const inner = (handle: Handle) => unpack(handle, runtime);
    switch (kind) {
        case 'Worklet': {
            const worklet = mapValues(value, inner);
            const { code } = worklet.__initData as { code: string };
            worklet._recur = runInContext(`(${code}\n)`, runtime).bind(worklet);
            return worklet._recur;
        }
        case 'Object':
            return mapValues(value, inner);
        case 'Array':
            return (value as Handle[]).map(inner);
        case 'Function':
            return { onMainThread: value };
        case 'Null':
            return null;
        default:
            return value;
    }
}

function createRuntime(): Context {
    const same = (value: unknown) => value;
    const runtime = createContext({
        __RUNTIME_KIND: 3,
        _scheduleRemoteFunctionOnJS: (remote: { onMainThread(...values: unknown[]): void }, values: unknown[] = []) =>
            setImmediate(() => remote.onMainThread(...values)),
        _createSerializableArray: same,
        _createSerializableString: same,
        _createSerializableNumber: same,
        _createSerializableNull: () => null,
    });
    runInContext('globalThis.global = globalThis', runtime);
    return runtime;
}

const closureOf = (worklet: Handle | undefined) =>
    ((worklet?.value as Record<string, Handle> | undefined)?.__closure?.value ?? {}) as Record<string, Handle>;

export interface PlayedAnimations {
    /** How many animations go on until somebody ends them. The phone draws each of their frames, seen or not. */
    countEndless(): number;
}

function playAnimations(): PlayedAnimations & { run(jobs: Handle): void } {
    const endless = new Set<Handle>();
    return {
        countEndless: () => endless.size,
        run(jobs) {
            for (const job of (closureOf(jobs).queue?.value ?? []) as Handle[]) {
                // A job either sets `mutable` to a plain value or an animation, or cancels the animation of
                // `sharedValue`.
                const { mutable, newValue, sharedValue } = closureOf((job.value as Handle[])[0]);
                const repetitions = closureOf(closureOf(newValue).factory).numberOfReps?.value;
                if (mutable && Number(repetitions) < 1) endless.add(mutable);
                else endless.delete((mutable ?? sharedValue)!);
            }
        },
    };
}

const read = (file: string) => JSON.parse(readFileSync(file, 'utf8'));
const FORGETS = 'FORCE_REACT_RENDER_FOR_SETTLED_ANIMATIONS';

/**
 * Plays the part of Reanimated that remembers the styles with which animations have ended. React still draws an
 * animated view with the style that it began with, and the phone puts the remembered style over that.
 */
function playEnds(onCrash: (error: unknown) => void): object {
    // The flags as the phone's build reads them.
    const flags = {
        ...read('node_modules/react-native-reanimated/src/featureFlags/staticFlags.json'),
        ...read('package.json').reanimated?.staticFeatureFlags,
    };
    return {
        getStaticFeatureFlag: (name: string) => name === FORGETS && flags[FORGETS],
        getSettledUpdates: () => {
            onCrash(new Error('Ends for which nobody could ask in time, as behind a question, are forgotten'));
            return [];
        },
    };
}

/**
 * Runs what is scheduled on a background runtime, each job in a world of its own. Animations do not run: only the
 * endless ones are counted.
 */
export function playWorklets(onCrash: (error: unknown) => void): PlayedAnimations & { worklets: object; ends: object } {
    const { countEndless, run } = playAnimations();
    const members: Record<string, unknown> = {
        createWorkletRuntime: createRuntime,
        scheduleOnUI: run,
        scheduleOnRuntime: (runtime: Context, worklet: Handle) =>
            setImmediate(() => {
                try {
                    (unpack(worklet, runtime) as () => void)();
                } catch (error) {
                    onCrash(error);
                }
            }),
    };
    const handleOf = (name: string) => (value: unknown) => ({ kind: name.replace('createSerializable', ''), value });
    const worklets = new Proxy(
        {},
        { get: (_, name) => (typeof name === 'string' ? (members[name] ?? handleOf(name)) : undefined) },
    );
    return { worklets, countEndless, ends: playEnds(onCrash) };
}
