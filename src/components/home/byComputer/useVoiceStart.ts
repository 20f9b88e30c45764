import { useEffect, useState } from 'react';
import { getHarnessName } from '@/constants/harnesses';
import { getShownPath } from '@/hooks/navigation/browserNavigation';
import { useNavigateToSession } from '@/hooks/navigation/useNavigateToSession';
import { useStartSessionFromDraft } from '@/hooks/start/useStartSessionFromDraft';
import { keepAwake } from '@/platform/screen/keepAwake';
import { type MachineChoice, resolveChoiceAgent } from '@/sync/machines/machineChoices';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { resolveNewSessionProgressLabel } from '@/sync/newSession/start/startProgress';
import { armVoiceAutostart } from '@/sync/newSession/voiceAutostart';
import { voiceStartFields } from '@/sync/newSession/voiceStart';
import { createSingleFlight } from '@/utils/async/singleFlight';

interface RunningStart {
    /** The id of the computer. */
    choiceId: string;
    agentName: string;
    createsBot: boolean;
}

/**
 * Starts a session with a single tap, and then listens to the user. Only one start runs at a time, and the screen stays
 * awake meanwhile.
 */
export function useVoiceStart() {
    const { phase, startSession, cancelStart } = useStartSessionFromDraft();
    const navigateToSession = useNavigateToSession();
    const [running, setRunning] = useState<RunningStart | null>(null);
    const [runOnce] = useState(() =>
        createSingleFlight((isBusy) => {
            if (!isBusy) setRunning(null);
        }),
    );
    const isRunning = running !== null;
    useEffect(() => (isRunning ? keepAwake() : undefined), [isRunning]);

    return {
        running: running && {
            ...running,
            step: resolveNewSessionProgressLabel({ phase, picksWorkspaces: false, ...running }),
        },
        start: (choice: MachineChoice) => {
            const startedAt = getShownPath();
            /**
             * If the user has opened another screen meanwhile, they may be speaking there. The new session is in the
             * lists anyway.
             */
            const openSession = (sessionId: string) => {
                if (getShownPath() !== startedAt) return;
                armVoiceAutostart(choice.machineIds);
                navigateToSession(sessionId);
            };
            const start = async () => {
                const { agentType, createsBot } = useNewSessionDraft.getState();
                const harness = createsBot ? 'kez' : resolveChoiceAgent(choice, agentType);
                setRunning({ choiceId: choice.id, agentName: getHarnessName(harness), createsBot });
                await startSession({ ...voiceStartFields(choice), enterSessionEarly: true, openSession });
            };
            // If no session could be started, the start itself has already told the user why.
            void runOnce(start, (error) => console.error('A start by voice failed:', error));
        },
        cancel: cancelStart,
    };
}
