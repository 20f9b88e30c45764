/*
 * Renders throwaway components to check what the hooks return for missing, unready and filtered
 * records. All tests share one store that is not reset between them, so their order counts: the
 * first needs the store as it is before `applyReady`, and later ones find the earlier records
 * still there.
 */
import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { beforeAll, expect, it } from 'vitest';
import { storage } from '../storage';
import { sampleKezMetadata, sampleMachine, sampleMetadata, sampleSession } from '../testing/sampleRecords';
import { useArtifact } from './artifactHooks';
import { useAllMachines, useMachine } from './machineHooks';
import { useUser } from './peopleHooks';
import { useAllSessions, useSession, useSessionListViewData, useSessions, useSideChatSessions } from './sessionHooks';
import { useMessage, useSessionMessages } from './transcriptHooks';
import { useSessionFileCache, useSessionGitStatus } from './workingCopyHooks';

/** Returns what the hook returns in a component that renders now. */
function read<Value>(hook: () => Value): Value {
    // `renderToString` renders synchronously, so the value is set before the return. Each call
    // mounts a new component, so nothing that a hook remembers carries over to the next read.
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
    // When rendering to a string, zustand reads the store's initial state.
    storage.getInitialState = storage.getState;
});

it('shows no list before the first load has ended', () => {
    const lists = () => [useAllMachines(), useAllSessions(), useSessions(), useSessionListViewData()];
    // A machine is stored first, so the empty list below comes from the missing readiness and not
    // from an empty store.
    storage.getState().applyMachines([sampleMachine()]);
    expect(read(lists)).toEqual([[], [], null, null]);
    storage.getState().applyReady();
    // Still null although the data is ready, because no sessions were applied and `sessionsData`
    // is handed on as it is.
    expect(read(useSessions)).toBeNull();
    expect(ids(read(useAllMachines))).toEqual(['m1']);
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
    expect(ids(read(useAllMachines))).toEqual(['m1']);
    // The offline `m2` appears only on request, and then leads as the newer one.
    expect(ids(read(() => useAllMachines({ includeOffline: true })))).toEqual(['m2', 'm1']);
    expect(ids(read(useAllSessions))).toEqual(['s2', 's1']);
    // Side chats run the other way from the main list: created at 1 comes before 2. The archived
    // `gone` is left out.
    expect(ids(read(() => useSideChatSessions('s1')))).toEqual(['early', 'late']);
    expect(read(() => useSessionGitStatus('s1'))).toBeNull();
});

it('gives one and the same nothing', () => {
    // `toBe` compares identity. An unknown session, an empty parent id and a filter without
    // matches must all yield the shared `EMPTY`, or views would get a new list for no change.
    const nothing = read(() => useSessionMessages('s1')).messages;
    expect(nothing).toEqual([]);
    expect(read(() => useSessionMessages('s2')).messages).toBe(nothing);
    expect(read(() => useSideChatSessions(''))).toBe(nothing);
    expect(read(() => useSideChatSessions('s2'))).toBe(nothing);
});

it('tells a user who does not exist from one whom nobody looked up', () => {
    // A stored null records that the lookup found nobody; a missing entry stays undefined.
    storage.getState().applyUsers({ ghost: null });
    expect([read(() => useUser('ghost')), read(() => useUser('new'))]).toEqual([null, undefined]);
});

it('finds nothing under a name that every object has, which a link may hold for an id', () => {
    storage.getState().applyMachines([sampleMachine()]);
    // Plain indexing would find the members inherited from `Object.prototype`. `useMessage` would
    // even throw, since the inherited function has no `messagesMap` to call `get` on.
    const found = () => [
        useMachine('constructor'),
        useSession('__proto__'),
        useArtifact('toString'),
        useSessionFileCache('s1', 'constructor'),
        useMessage('constructor', 'm'),
    ];
    expect(read(found)).toEqual([null, null, null, null, null]);
});
