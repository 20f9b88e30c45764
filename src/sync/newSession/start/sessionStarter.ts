import { errorMessage } from '@/utils/errors/errorMessage';
import { completeSpawnRequest } from '../../ops/spawnRequestId';
import type { JorviAgentTarget } from '../../ops/spawnSession';
import { listMachines } from '../../storage/slices/machinesSlice';
import { storage } from '../../storage/storage';
import type { NewSessionDraft } from '../newSessionDraft';
import { stopAndRefresh, stopInAnyWay } from './putAway';
import { StartedDraft } from './startedDraft';
import { planStart, type ShownChoices } from './startPlan';
import type { StartPhase } from './startProgress';
import { SessionStart, type StartManner, type StartView } from './startSession';

/** What to start. Fields of the form that are given here replace the form's own, for this start only. */
export interface StartRequest extends Partial<NewSessionDraft> {
    jorviAgentTarget?: JorviAgentTarget | null;
    openSession: (sessionId: string) => void;
    enterSessionEarly?: boolean;
    /** Only the form gives this: exactly what it shows is started. */
    readShownChoices?: () => ShownChoices;
}

const startsOfAnyScreen: StartManner = {
    putAway: stopAndRefresh,
    endsWithView: false,
    beginsAnewForFolder: false,
    givesWay: true,
};

/** No later start stops a chat's session: somebody may be writing in the chat while its session is still being made. */
export const startsOfChats: StartManner = { ...startsOfAnyScreen, givesWay: false };

export const startsOfTheForm: StartManner = {
    putAway: stopInAnyWay,
    endsWithView: true,
    beginsAnewForFolder: true,
    givesWay: true,
};

export interface StarterView extends Pick<StartView, 'alert' | 'confirmNewFolder'> {
    /** Null when no start is under way. */
    showPhase(phase: StartPhase | null): void;
}

/** Starts sessions for one screen, one at a time. */
export class SessionStarter {
    private current: SessionStart | null = null;
    private isShown = true;

    constructor(
        private readonly view: StarterView,
        private readonly manner: StartManner = startsOfAnyScreen,
    ) {}

    /** Resolves to whether a session was opened. If not, the user has been told why. */
    readonly start = async (request: StartRequest): Promise<boolean> =>
        this.current === null && this.attempt(request, false);

    /** Does nothing once the first message is queued. */
    readonly cancel = (): void => {
        const start = this.current;
        if (!start || start.isAccepted) return;
        start.cancel();
        // Only the request of this start: another screen may have one of its own.
        completeSpawnRequest(start.clientRequestId);
        this.end();
    };

    /** Called when the screen appears. Returns a function to call when it disappears. */
    readonly show = (): (() => void) => {
        this.isShown = true;
        return () => {
            this.isShown = false;
        };
    };

    private async attempt(request: StartRequest, approvedFolder: boolean): Promise<boolean> {
        let start: SessionStart;
        try {
            start = this.prepare(request, approvedFolder);
        } catch (error) {
            this.end();
            this.view.alert(errorMessage(error, 'Failed to start session'));
            return false;
        }
        this.current = start;
        const hasOpened = await start.run();
        if (this.current !== start) return hasOpened;
        if (start.wantsNewFolder) return this.attempt(request, true);
        this.end();
        return hasOpened;
    }

    /** Throws an error with a text for the user if the start is not possible. */
    private prepare(request: StartRequest, approvedFolder: boolean): SessionStart {
        const { jorviAgentTarget, openSession, enterSessionEarly = false, readShownChoices, ...given } = request;
        const { isDataReady, machines, sessionsData, settings } = storage.getState();
        const startedDraft = new StartedDraft(given);
        const plan = planStart({
            draft: startedDraft.draft,
            shown: readShownChoices?.(),
            jorviAgentTarget,
            machines: isDataReady ? listMachines(machines) : [],
            sessions: (sessionsData ?? []).filter((entry) => typeof entry !== 'string'),
            agentDefaults: settings.agentDefaultOverrides,
        });
        const order = { plan, startedDraft, approvedFolder, openSession, entersEarly: enterSessionEarly };
        const { alert, confirmNewFolder } = this.view;
        const showPhase = (phase: StartPhase) => this.showPhase(phase);
        return new SessionStart(
            order,
            { isShown: () => this.isShown, alert, confirmNewFolder, showPhase },
            this.manner,
        );
    }

    private end(): void {
        this.current = null;
        this.showPhase(null);
    }

    private showPhase(phase: StartPhase | null): void {
        if (this.isShown) this.view.showPhase(phase);
    }
}
