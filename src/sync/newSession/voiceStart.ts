import type { MachineChoice } from '../machines/machineChoices';
import type { NewSessionDraft } from './newSessionDraft';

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
