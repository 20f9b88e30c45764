/*
 * Runs the whole store, with all slices together, through its public methods and checks both the
 * resulting state and how often listeners were told. Before each test the stored data is cleared
 * and a new store is created, so tests do not depend on each other. `changes` counts state
 * replacements, which is how the tests prove that equal input causes no work for views. `restart`
 * creates another store over the same stored data, to show what survives.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { FeedItem } from '@/wire/feed';
import type { GitStatusFiles, Project, Session } from '../records';
import { provideComposerPush } from './composerPush';
import * as persistence from './persistence';
import { settingsDefaults } from './settings/settings';
import { createStorage } from './storage';
import { sampleMachine, sampleMetadata, sampleSession, sampleUser } from './testing/sampleRecords';

let storage: ReturnType<typeof createStorage>;
const listener = vi.fn();
const state = () => storage.getState();

/** How often `work` has replaced the store's state. */
function changes(work: () => void): number {
    listener.mockClear();
    work();
    return listener.mock.calls.length;
}

/**
 * Leaves the stored data alone, so the new store begins with what the previous one saved. The
 * listener has to be subscribed again, because it belonged to the old store.
 */
function restart(): void {
    storage = createStorage();
    storage.subscribe(listener);
}

beforeEach(() => {
    // Must come before `restart`, because a store reads the stored data when it is created.
    persistence.clearPersistence();
    provideComposerPush({ flushPending: () => {}, flushAhead: () => {}, drop: () => {} });
    restart();
});

describe('settings', () => {
    const split = { ...settingsDefaults, diffStyle: 'split' as const };

    it('from the relay count only when they are newer', () => {
        // A fresh store has no version yet, so even version 0 is accepted. After version 3, both
        // an equal version and an older one are ignored.
        expect(changes(() => state().applySettings(split, 0))).toBe(1);
        state().applySettings(split, 3);
        expect(changes(() => state().applySettings(settingsDefaults, 3))).toBe(0);
        expect(changes(() => state().applySettings(settingsDefaults, 2))).toBe(0);
        restart();
        expect(state()).toMatchObject({ settings: split, settingsVersion: 3 });
    });

    it('changed here hold at once and across a restart', () => {
        state().applySettingsLocal({ diffStyle: 'split' });
        state().applyLocalSettings({ zenMode: true });
        // A local change does not invent a version: it stays null here, and reads as 0 once the
        // settings come back from storage.
        expect(state().settingsVersion).toBeNull();
        restart();
        expect(state()).toMatchObject({ settings: split, settingsVersion: 0, localSettings: { zenMode: true } });
    });
});

it('what changes nothing is told to nobody', () => {
    state().applySessions([sampleSession()]);
    // Each call hands over what the store already holds, partly as a new object or array, so a
    // comparison by identity alone would report a change.
    const same: (() => void)[] = [
        () => state().applySettingsLocal({ diffStyle: 'unified' }),
        () => state().applyLocalSettings({ sidebarPanelsOpen: [] }),
        () => state().applyProfile({ ...state().profile }),
        () => state().updateSessionAgentModes('s1', { permissionMode: null }),
        () => state().updateSessionComposer('s1', { draft: null }),
        () => state().setCurrentViewingSession(null),
    ];
    expect(same.map(changes)).toEqual(same.map(() => 0));
});

describe('collections', () => {
    it('keep records that say the same', () => {
        state().applyMachines([sampleMachine(), sampleMachine({ id: 'm2' })]);
        const { machines } = state();
        // The second argument makes the batch the complete list. Equal records cause no change
        // even then, although both are new objects.
        expect(changes(() => state().applyMachines([sampleMachine(), sampleMachine({ id: 'm2' })], true))).toBe(0);
        state().applyMachines([sampleMachine({ activeAt: 5 })]);
        // Without that argument, machines missing from the batch stay, and `m2` is even the same
        // object as before; only `m1` was replaced.
        expect(state().machines.m2).toBe(machines.m2);
        expect(state().machines.m1).not.toBe(machines.m1);
        // As a complete list, this batch drops `m1` and `m2`.
        state().applyMachines([sampleMachine({ id: 'm3' })], true);
        expect(Object.keys(state().machines)).toEqual(['m3']);
        expect(changes(() => state().deleteMachine('m1'))).toBe(0);
        state().deleteMachine('m3');
        expect(state().machines).toEqual({});
    });

    it('show a computer and a project in the home list at once', () => {
        // Finds the first session row of the first project in the home list, which is all these
        // checks need with a single session.
        const rowOf = () => {
            const item = state().sessionListViewData?.find(({ type }) => type === 'project');
            return item?.type === 'project' ? item.project.workspaces[0]?.sessions[0] : undefined;
        };
        const project: Project = {
            id: 'p1',
            externalId: 'e',
            name: 'Engine',
            kind: null,
            metadataVersion: 1,
            avatar: null,
            createdAt: 1,
            updatedAt: 1,
        };
        state().applySessions([sampleSession({ projectId: 'p1' })]);
        // No machine record exists yet, so the name and the online state shown here have to do
        // without one. The project is unknown too, although the session names its id.
        expect(rowOf()).toMatchObject({ machineName: 'desk', machineOffline: false, projectName: null });
        const metadata = { ...sampleMachine().metadata!, displayName: 'Tower' };
        state().applyMachines([sampleMachine({ metadata, active: false })]);
        state().applyProjects([project]);
        expect(rowOf()).toMatchObject({ machineName: 'Tower', machineOffline: true, projectName: 'Engine' });
        expect(changes(() => state().applyProjectAvatar('p2', null))).toBe(0);
        // Once the record is gone, the row falls back to what it showed before the machine was
        // known.
        state().deleteMachine('m1');
        expect(rowOf()).toMatchObject({ machineName: 'desk', machineOffline: false });
    });
});

describe('a session whose agent is on its way', () => {
    // Fake timers also hold `Date.now()` still, so the waiting times below are exact.
    beforeEach(() => void vi.useFakeTimers());
    afterEach(() => void vi.useRealTimers());
    const session = (fields: Partial<Session>) => state().applySessions([sampleSession({ active: false, ...fields })]);
    // Reads `active` from the row, not from the session. The tests store sessions as inactive by
    // default, so a true value here means that the list itself counts the session as running.
    const isListed = () =>
        state().sessionListViewData?.some(
            (item) => item.type === 'project' && item.project.workspaces[0]?.sessions[0]?.active,
        );

    it.each([
        ['was only just started', () => session({ createdAt: Date.now() })],
        [
            'comes back with its computer',
            () => {
                // Session and computer were last active at the same moment. An hour later only the
                // computer reports again, which is what makes the list expect the agent back.
                const went = Date.now();
                session({ activeAt: went });
                state().applyMachines([sampleMachine({ active: false, activeAt: went })]);
                vi.advanceTimersByTime(3_600_000);
                state().applyMachines([sampleMachine({ activeAt: Date.now() })]);
            },
        ],
    ])('stays among the running ones for some seconds if it %s', (_, begin) => {
        begin();
        vi.advanceTimersByTime(5_000);
        // Five seconds in, another inactive report of the session and a new sign of life from the
        // computer must not end the wait.
        session({ activeAt: Date.now() });
        state().applyMachines([sampleMachine({ activeAt: Date.now() })]);
        expect(isListed()).toBe(true);
        // The user archives it before its agent could come.
        state().markArchiving('s1');
        state().applySessions([]);
        expect(isListed()).toBe(false);
        state().unmarkArchiving('s1');
        // Taking the mark away does not bring the session back; this is checked ten seconds after
        // the start.
        vi.advanceTimersByTime(5_000);
        expect(isListed()).toBe(false);
    });

    it('has ended as soon as an agent that had arrived is gone', () => {
        session({ createdAt: Date.now() });
        // This step makes the difference to the first case above: a session just created would
        // still be listed while inactive, but once its agent was seen, inactive means ended.
        session({ active: true });
        session({});
        expect(isListed()).toBe(false);
    });
});

describe('people and feed', () => {
    // The cursor contains the same number as `counter`, because the feed's head is moved by
    // comparing an item's counter with the one read from the held cursor.
    const notice = (id: string, counter: number, repeatKey: string | null = null): FeedItem => ({
        id,
        body: { kind: 'text', text: id },
        repeatKey,
        cursor: `0-${counter}`,
        createdAt: counter,
        counter,
    });

    it('relationship updates concern the other one of the two', () => {
        // The account needs an id of its own first, since the updates are told apart by whether
        // `fromUserId` equals it.
        state().applyProfile({ ...state().profile, id: 'me' });
        const update = { fromUserId: 'me', toUserId: 'you', timestamp: 1, action: 'updated' as const };
        state().applyRelationshipUpdate({ ...update, status: 'requested', toUser: sampleUser('you', 'requested') });
        expect(state().friends.you?.status).toBe('requested');
        // This update comes from the other user but carries no `fromUser`, so there is no profile
        // to store and the old status stays.
        state().applyRelationshipUpdate({ ...update, fromUserId: 'you', toUserId: 'me', status: 'friend' });
        expect(state().friends.you?.status).toBe('requested');
        // Single updates do not count as having loaded the friends; only `applyFriends` sets that
        // flag.
        expect(state().friendsLoaded).toBe(false);
        // The action decides here: the entry goes although the status says friend and a profile is
        // included.
        state().applyRelationshipUpdate({ ...update, action: 'deleted', status: 'friend', toUser: sampleUser('you') });
        expect(state().friends).toEqual({});
    });

    it('remember who was looked up in vain', () => {
        state().applyUsers({ a: null });
        state().applyUsers({ b: sampleUser('b') });
        expect(state().users).toEqual({ a: null, b: sampleUser('b') });
        state().applyUsers({ a: sampleUser('a') });
        expect(state().users.a).toEqual(sampleUser('a'));
    });

    it('keep the latest notice of a kind, newest first', () => {
        // An empty batch still marks the feed as loaded, so a view can tell an empty feed from one
        // not fetched yet.
        state().applyFeedItems([]);
        expect(state()).toMatchObject({ feedLoaded: true, feedItems: [] });
        state().applyFeedItems([notice('a', 9), notice('b', 10, 'key'), notice('c', 3)]);
        // `a` is known and skipped, `d` displaces `b` through the shared key, and `e` is new.
        // Sorted by counter this gives 11, 9, 4, 3.
        state().applyFeedItems([notice('a', 9), notice('d', 11, 'key'), notice('e', 4)]);
        expect(state().feedItems.map(({ id }) => id)).toEqual(['d', 'a', 'e', 'c']);
        // The item is known and its counter 9 is below the head's 11, so items, head and flag all
        // stay the same.
        expect(changes(() => state().applyFeedItems([notice('a', 9)]))).toBe(0);
    });
});

it('files keep their entries until something about them changes', () => {
    const files: GitStatusFiles = {
        stagedFiles: [],
        unstagedFiles: [],
        branch: 'main',
        totalStaged: 0,
        totalUnstaged: 0,
    };
    // The first null is news: before it there was no entry, which means unknown, while null means
    // that the folder is no working copy.
    expect(changes(() => state().applyGitStatusFiles('m1:/a', null))).toBe(1);
    expect(changes(() => state().applyGitStatusFiles('m1:/a', null))).toBe(0);
    expect(changes(() => state().applyGitStatusFiles('m1:/a', files))).toBe(1);
    expect(changes(() => state().applyGitStatusFiles('m1:/a', { ...files }))).toBe(0);

    state().applyFileCache('s1', '/a', 'one', null, false);
    state().applyFileCache('s1', '/b', 'two', null, false);
    expect(Object.keys(state().sessionFileCache.s1!)).toEqual(['/a', '/b']);

    // `s2` has an empty computer id and `s3` does not exist; both give null instead of a key that
    // unrelated sessions could share.
    state().applySessions([sampleSession(), sampleSession({ id: 's2', metadata: sampleMetadata({ machineId: '' }) })]);
    expect(['s1', 's2', 's3'].map(state().getSessionPathKey)).toEqual(['m1:/home/ada/app', null, null]);
});

it('a new connection sends the drafts that are ahead', () => {
    // The check inside the mock runs at the moment of the call, so it proves that the status is
    // already stored when the drafts are sent.
    const flushAhead = vi.fn(() => expect(state().socketStatus).toBe('connected'));
    provideComposerPush({ flushAhead, flushPending: vi.fn(), drop: vi.fn() });
    const now = vi.spyOn(Date, 'now');
    const times = () => [state().socketLastConnectedAt, state().socketLastDisconnectedAt];

    state().setSocketStatus('connecting');
    expect(times()).toEqual([null, null]);
    now.mockReturnValue(10);
    state().setSocketStatus('connected');
    now.mockReturnValue(20);
    // An error counts as a disconnect and records its time, while the time of the last connection
    // remains.
    state().setSocketStatus('error');
    expect(times()).toEqual([10, 20]);
    expect(changes(() => state().setSocketStatus('error'))).toBe(1);
    expect(flushAhead).toHaveBeenCalledOnce();
    now.mockRestore();
});
