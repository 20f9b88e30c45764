/*
 * Checks what the list buttons leave in the form's store, for the place of a session and for a new
 * worktree. All cases share that store, so each begins from the same leftover choices, which must
 * be replaced or, like the agent for a folder, kept.
 */
import { beforeEach, expect, it } from 'vitest';
import { WORKTREE_DIR } from '@/constants/protocol';
import { buildSessionRowData } from '../../storage/sessionList/sessionRowData';
import { sampleSession } from '../../storage/testing/sampleRecords';
import { useNewSessionDraft } from '../newSessionDraft';
import { draftNewWorkspace, draftSamePlace } from './draftPlaces';

const row = { ...buildSessionRowData(sampleSession(), new Set(), new Set(), {}), machineId: 'desk' };
const tree = `/home/ada/app/${WORKTREE_DIR}/calm-ocean`;
const form = () => useNewSessionDraft.getState();

beforeEach(() => {
    form().setMachineId('other');
    form().setProjectId('old');
    form().setSessionType('worktree');
    form().setWorktreeKey('/old');
    form().setAgentType('codex');
});

// Inside a worktree the form gets the repository's path, shortened to '~/app', while the key keeps
// the worktree's full path, even for its subfolder 'src'.
it.each([
    ['/home/ada/app', { selectedPath: '~/app', sessionType: 'simple', worktreeKey: null }],
    // This path only begins like the home folder "/home/ada" and is not inside it.
    ['/home/adam/app', { selectedPath: '/home/adam/app', sessionType: 'simple', worktreeKey: null }],
    [tree, { selectedPath: '~/app', sessionType: 'worktree', worktreeKey: tree }],
    [`${tree}/src`, { selectedPath: '~/app', sessionType: 'worktree', worktreeKey: tree }],
])('another session in %s', (path, place) => {
    // `draftSamePlace` sets no project itself, so the leftover 'old' has to be cleared by one of
    // the setters it calls.
    draftSamePlace({ ...row, path });
    expect(form()).toMatchObject({ selectedMachineId: 'desk', selectedProjectId: null, agentType: 'codex', ...place });
});

it('a new workspace of a project, which only its own harness can open, or of a folder', () => {
    draftNewWorkspace({ machineId: 'desk', projectId: 'p', path: null });
    const asNew = { selectedMachineId: 'desk', sessionType: 'worktree', worktreeKey: null };
    expect(form()).toMatchObject({ selectedProjectId: 'p', selectedPath: null, agentType: 'kez', ...asNew });
    // The project switched the agent to 'kez'; a folder must leave 'claude' alone.
    form().setAgentType('claude');
    draftNewWorkspace({ machineId: 'desk', projectId: null, path: '/srv/app' });
    expect(form()).toMatchObject({ selectedProjectId: null, selectedPath: '/srv/app', agentType: 'claude', ...asNew });
});
