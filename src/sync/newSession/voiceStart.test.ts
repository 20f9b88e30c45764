/*
 * Checks a start by voice against the real form store: its fields replace those of the form in the
 * draft, and clearing the draft afterwards leaves the form alone.
 */
import { expect, it } from 'vitest';
import { useNewSessionDraft } from './newSessionDraft';
import { StartedDraft } from './start/startedDraft';
import { voiceStartFields } from './voiceStart';

it('takes neither the place nor the words of the form, and leaves them there', () => {
    const form = useNewSessionDraft.getState();
    form.setMachineId('laptop');
    form.setProjectId('project');
    form.setSessionType('worktree');
    form.setWorktreeKey('/home/ada/app/tree');
    form.setInput('Half a thought');
    // A given `selectedPath` drops the form's project from the draft, even though the path is
    // null.
    const started = new StartedDraft(voiceStartFields({ id: 'desk' }));
    expect(started.draft).toMatchObject({
        selectedMachineId: 'desk',
        selectedProjectId: null,
        selectedPath: null,
        sessionType: 'simple',
        worktreeKey: null,
        input: '',
    });
    // `input` was given, so `clear` must not touch the form's text.
    started.clear();
    expect(useNewSessionDraft.getState()).toMatchObject({
        selectedMachineId: 'laptop',
        selectedProjectId: 'project',
        worktreeKey: '/home/ada/app/tree',
        input: 'Half a thought',
    });
});
