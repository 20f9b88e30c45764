import { createContext, use } from 'react';
import type { MachineChoice } from '@/sync/machines/machineChoices';

interface MachineHome {
    /** Closes a section, or opens it again. */
    toggle: (key: string) => void;
    /** The computer on which a start by voice is under way. */
    startingId: string | null;
    startVoice: (choice: MachineChoice) => void;
}

export const MachineHomeContext = createContext<MachineHome>({
    toggle: () => {},
    startingId: null,
    startVoice: () => {},
});

export const useMachineHome = (): MachineHome => use(MachineHomeContext);
