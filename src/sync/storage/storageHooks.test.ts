/*
 * Reads hooks by rendering a tiny component to text and checks what a view would get from the
 * app's shared store. All tests use that one store and nothing resets it, so their order matters:
 * the first needs a store that is not ready yet, and the later ones rely on its `applyReady` and
 * on records applied before them.
 */
import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { beforeAll, expect, it } from 'vitest';
import { storage } from './storage';
import * as hooks from './storageHooks';
import { sampleKezMetadata, sampleMachine, sampleMetadata, sampleSession } from './testing/sampleRecords';

/** Gives what the hook gives to a view that renders now. */
function read<Value>(hook: () => Value): Value {
    // `renderToString` runs the component before it returns, so the value is set by the time it is
    // read. The hook has to be called inside the component, because React allows hooks only while
    // rendering.
    let value: Value | undefined;
    renderToString(
        createElement(() => {
            value = hook();
            return null;
        }),
    );
    return value as Value;
}

const ids = (items: readonly { id: string }[]) => items.map(({ id }) => id);

beforeAll(() => {
    // Rendering to text reads the state that the store began with.
    storage.getInitialState = storage.getState;
});

it('shows no list before the first load has ended', () => {
    const lists = () => [
        hooks.useAllMachines(),
        hooks.useAllSessions(),
        hooks.useSessions(),
        hooks.useSessionListViewData(),
    ];
    storage.getState().applyMachines([sampleMachine()]);
    // The machine is already in the store, yet the gated hooks hide it until `applyReady`.
    expect(read(lists)).toEqual([[], [], null, null]);
    storage.getState().applyReady();
    // Still null, because no sessions have been applied: being ready only lets the store's own
    // value through.
    expect(read(hooks.useSessions)).toBeNull();
    expect(ids(read(hooks.useAllMachines))).toEqual(['m1']);
});

it('lists what a view may show, in its order', () => {
    const sideChat = { isSideChat: true, parentSessionId: 's1' };
    storage.getState().applyMachines([sampleMachine({ id: 'm2', active: false, createdAt: 2000 })]);
    storage
        .getState()
        .applySessions([
            sampleSession({ updatedAt: 1, metadata: sampleMetadata({ path: '' }) }),
            sampleSession({ id: 's2', updatedAt: 2 }),
            sampleSession({ id: 'late', createdAt: 2, metadata: sampleKezMetadata(sideChat) }),
            sampleSession({ id: 'early', createdAt: 1, metadata: sampleKezMetadata(sideChat) }),
            sampleSession({ id: 'gone', metadata: sampleKezMetadata({ ...sideChat, lifecycleState: 'archived' }) }),
        ]);
    expect(ids(read(hooks.useAllMachines))).toEqual(['m1']);
    expect(ids(read(() => hooks.useAllMachines({ includeOffline: true })))).toEqual(['m2', 'm1']);
    // Side chats are left out, and `s2` leads with the later `updatedAt`.
    expect(ids(read(hooks.useAllSessions))).toEqual(['s2', 's1']);
    // Sorted by creation, against the order in which they were applied; the archived chat is
    // missing.
    expect(ids(read(() => hooks.useSideChatSessions('s1')))).toEqual(['early', 'late']);
    // The path of `s1` is empty, so it has no path key and no status can be looked up.
    expect(read(() => hooks.useSessionGitStatus('s1'))).toBeNull();
});

it('gives one and the same nothing', () => {
    const nothing = read(() => hooks.useSessionMessages('s1')).messages;
    expect(nothing).toEqual([]);
    // Compared by identity, because a new empty array on each read would count as a change and
    // render the view again.
    expect(read(() => hooks.useSessionMessages('s2')).messages).toBe(nothing);
    expect(read(() => hooks.useSideChatSessions(''))).toBe(nothing);
    // Here the filter runs and yields an empty array of its own, which the hook must swap for the
    // shared one.
    expect(read(() => hooks.useSideChatSessions('s2'))).toBe(nothing);
});

it('tells a user who does not exist from one whom nobody looked up', () => {
    storage.getState().applyUsers({ ghost: null });
    expect([read(() => hooks.useUser('ghost')), read(() => hooks.useUser('new'))]).toEqual([null, undefined]);
});

it('finds nothing under a name that every object has, which a link may hold for an id', () => {
    // A plain lookup would find inherited members such as `Object.prototype.constructor` and hand
    // them to views as records. For the file cache, even the empty object used as a fallback
    // inherits that name.
    storage.getState().applyMachines([sampleMachine()]);
    const found = () => [
        hooks.useMachine('constructor'),
        hooks.useSession('__proto__'),
        hooks.useArtifact('toString'),
        hooks.useSessionFileCache('s1', 'constructor'),
        hooks.useMessage('constructor', 'm'),
    ];
    expect(read(found)).toEqual([null, null, null, null, null]);
});
