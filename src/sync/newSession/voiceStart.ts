import type { MachineChoice } from '../machines/machineChoices';
import type { NewSessionDraft } from './newSessionDraft';
import { armVoiceAutostart, disarmVoiceAutostart } from './voiceAutostart';

/**
 * A start by voice needs no folder and no words: it begins in the home folder, whatever place the form had last. The
 * form keeps all that was put into it.
 */
export const voiceStartFields = ({ id }: Pick<MachineChoice, 'id'>) =>
    ({
        selectedMachineId: id,
        selectedPath: null,
        sessionType: 'simple',
        worktreeKey: null,
        input: '',
        attachments: [],
    }) satisfies Partial<NewSessionDraft>;

/** The session records as soon as it opens. If it does not open, the next one must not do so in its place. */
export async function startByVoice(
    choice: Pick<MachineChoice, 'id' | 'machineIds'>,
    start: (fields: ReturnType<typeof voiceStartFields>) => Promise<boolean>,
): Promise<void> {
    armVoiceAutostart(choice.machineIds);
    let hasOpened = false;
    try {
        hasOpened = await start(voiceStartFields(choice));
    } finally {
        if (!hasOpened) disarmVoiceAutostart();
    }
}
