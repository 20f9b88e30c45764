/*
 * Checks the form for the next session: what survives a restart, which choices exclude each other
 * and how modes follow the agent. Creating a second draft stands for a restart, since a draft
 * reads the device's store only when it is created. Every test therefore begins with that store
 * cleared.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { accountStore } from '@/platform/storage/keyValueStore';
import { createNewSessionDraft, type NewSessionDraft } from './newSessionDraft';

const KEY = 'new-session-draft-v1';
/**
 * Null when nothing is stored, which lets a test prove that no write took place.
 */
const stored = () => JSON.parse(accountStore.getString(KEY) ?? 'null');

beforeEach(() => accountStore.clearAll());

it('a restart brings back what was typed and chosen, and nothing else', () => {
    const first = createNewSessionDraft().getState();
    expect(first).toMatchObject({ agentType: 'claude', sessionType: 'simple', input: '', botFaceSlot: 0 });
    expect(first.botFaceSeeds).toHaveLength(4);

    first.setInput('Mend the login');
    // The order of these calls matters. Choosing a computer drops the project, choosing a project
    // drops the worktree, and switching the agent resets the modes, so each must come before what
    // it would clear.
    first.setMachineId('m1');
    first.setProjectId('p1');
    first.setAgentType('kez');
    first.setPermissionMode('ask');
    first.setModelMode('acme:small');
    first.setEffortLevel('low');
    first.setSessionType('worktree');
    first.setWorktreeKey('/w');
    const kept = {
        ...{ input: 'Mend the login', selectedMachineId: 'm1', selectedPath: null, selectedProjectId: 'p1' },
        ...{ agentType: 'kez', permissionMode: 'ask', modelMode: 'acme:small', effortLevel: 'low' },
        ...{ sessionType: 'worktree', worktreeKey: '/w' },
    };
    // `toEqual` also fails on additional fields, so this proves that nothing else is stored.
    expect(stored()).toEqual({ ...kept, updatedAt: expect.any(Number) });

    // With the entry gone, any write by the following setters would bring it back. That it is
    // still null afterwards shows that they change only the memory.
    accountStore.delete(KEY);
    first.setAttachments([{ uri: 'a' } as NewSessionDraft['attachments'][number]]);
    first.setCreatesBot(true);
    first.setBotName('Bo');
    first.setBotFaceSlot(2);
    first.rollBotFaces();
    expect(stored()).toBeNull();

    // One change is enough to restore the whole entry, because each write stores all kept fields
    // and not just the changed one.
    first.setInput('Mend the login');
    const unkept = { attachments: [], createsBot: false, botName: '', botFaceSlot: 0 };
    expect(createNewSessionDraft().getState()).toMatchObject({ ...kept, ...unkept });
});

it('one place at a time, and none from another computer', () => {
    const draft = createNewSessionDraft();
    const place = () => {
        const { selectedMachineId, selectedPath, selectedProjectId, worktreeKey } = draft.getState();
        return [selectedMachineId, selectedPath, selectedProjectId, worktreeKey];
    };
    // The setters can be taken out once, as they read the current state through the store at each
    // call.
    const { setMachineId, renameMachineId, setPath, setProjectId, setWorktreeKey } = draft.getState();
    setMachineId('m1');
    setProjectId('p1');
    setWorktreeKey('/w');
    setPath('/a');
    expect(place()).toEqual(['m1', '/a', null, null]);
    setWorktreeKey('/w');
    renameMachineId('m2');
    expect(place()).toEqual(['m2', '/a', null, '/w']);
    // The id is the same as before, yet the place is dropped: `setMachineId` does not compare,
    // which is why `renameMachineId` exists for another id of the same computer.
    setMachineId('m2');
    expect(place()).toEqual(['m2', null, null, null]);
    setPath('/a');
    setWorktreeKey('/w');
    setProjectId('p1');
    expect(place()).toEqual(['m2', null, 'p1', null]);
});

it('each agent keeps what was chosen for it, until a session begins or the app ends', () => {
    const draft = createNewSessionDraft();
    const { setAgentType, setPermissionMode, setModelMode, setEffortLevel, forgetOtherAgents } = draft.getState();
    const modes = ({ getState } = draft) => {
        const { permissionMode, modelMode, effortLevel } = getState();
        return [permissionMode, modelMode, effortLevel];
    };
    const chosen = ['plan', 'opus', 'high'];
    setPermissionMode('plan');
    setModelMode('opus');
    setEffortLevel('high');
    setAgentType('claude');
    expect(modes()).toEqual(chosen);
    setAgentType('codex');
    expect(modes()).toEqual([null, null, null]);
    setPermissionMode('yolo');
    setAgentType('claude');
    // The modes of `claude` were put aside on leaving it and come back, while `yolo` is now put
    // aside for `codex`.
    expect(modes()).toEqual(chosen);

    const restarted = createNewSessionDraft();
    restarted.getState().setAgentType('codex');
    // The modes put aside are not stored on the device, so the new draft knows nothing of `yolo`,
    // though the first one still holds it.
    expect(modes(restarted)).toEqual([null, null, null]);
    forgetOtherAgents();
    setAgentType('codex');
    // Without the call to `forgetOtherAgents`, `yolo` would return here.
    expect(modes()).toEqual([null, null, null]);
});

it('writes at once, also when nothing changed', () => {
    const draft = createNewSessionDraft().getState();
    const write = vi.spyOn(accountStore, 'set');
    draft.setPath(null);
    draft.setPath(null);
    // The path was null from the start, so neither call changes a value, and still each one writes
    // once.
    expect(write).toHaveBeenCalledTimes(2);
});
