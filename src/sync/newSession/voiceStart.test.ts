import { beforeEach, expect, it } from 'vitest';
import { useNewSessionDraft } from './newSessionDraft';
import { StartedDraft } from './start/startedDraft';
import { consumeVoiceAutostart, disarmVoiceAutostart } from './voiceAutostart';
import { startByVoice, voiceStartFields } from './voiceStart';

const desk = { id: 'desk', machineIds: ['desk', 'desk-kez'] };

beforeEach(disarmVoiceAutostart);

it('records in the session that it opened, on any machine of the computer', async () => {
    let isArmedBefore = false;
    await startByVoice(desk, async () => {
        isArmedBefore = consumeVoiceAutostart('desk-kez');
        return true;
    });
    expect(isArmedBefore).toBe(true);
    await startByVoice(desk, async () => true);
    expect(consumeVoiceAutostart('desk')).toBe(true);
});

it('leaves nothing armed after a start that opened nothing', async () => {
    await startByVoice(desk, async () => false);
    expect(consumeVoiceAutostart('desk')).toBe(false);
    await expect(startByVoice(desk, () => Promise.reject(new Error('broken')))).rejects.toThrow('broken');
    expect(consumeVoiceAutostart('desk')).toBe(false);
});

it('takes neither the place nor the words of the form, and leaves them there', () => {
    const form = useNewSessionDraft.getState();
    form.setMachineId('laptop');
    form.setProjectId('project');
    form.setSessionType('worktree');
    form.setWorktreeKey('/home/ada/app/tree');
    form.setInput('Half a thought');
    const started = new StartedDraft(voiceStartFields(desk));
    expect(started.draft).toMatchObject({
        selectedMachineId: 'desk',
        selectedProjectId: null,
        selectedPath: null,
        sessionType: 'simple',
        worktreeKey: null,
        input: '',
    });
    started.clear();
    expect(useNewSessionDraft.getState()).toMatchObject({
        selectedMachineId: 'laptop',
        selectedProjectId: 'project',
        worktreeKey: '/home/ada/app/tree',
        input: 'Half a thought',
    });
});
