/*
 * Builds what a user can do with a session, for the screen that shows it and for the rows of
 * lists. Offers read from the store decide which entries of listSessionActions appear, and
 * handlers keyed by the same ids carry them out. Resuming, forking and archiving go through
 * startSessionTask, so views of the same session share their running state. The screen's hook
 * follows the offers as the store changes, while the rows work them out at the press.
 */
import { useRouter } from 'expo-router';
import { movePictures } from '@/components/composer/pictures/pictureTrays';
import { getShownPath } from '@/hooks/navigation/browserNavigation';
import { navigateToSession } from '@/hooks/navigation/useNavigateToSession';
import {
    copySessionMetadataAndLogsToClipboard,
    copySessionMetadataToClipboard,
} from '@/hooks/session/copySessionMetadata';
import { type ArchiveCallbacks, archiveSession } from '@/hooks/session/endSession';
import { canForkSession, forkSession } from '@/hooks/session/forkSession';
import { getSessionResume, resumeSession } from '@/hooks/session/resumeSession';
import { Modal } from '@/modal/Modal';
import type { Session } from '@/sync/records';
import { getSessionNameInDialog } from '@/sync/sessions/sessionName';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { sessionOf } from '@/sync/storage/sessionOf';
import { storage } from '@/sync/storage/storage';
import type { StorageState } from '@/sync/storage/storageState';
import { t } from '@/text/t';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { DuplicateSheet } from './DuplicateSheet';
import { listSessionActions, type SessionActionId } from './sessionActionList';
import { isSessionTaskRunning, startSessionTask, useIsSessionTaskRunning } from './sessionTasks';

/**
 * Passed on whole to archiveSession, which takes the callbacks it extends.
 */
interface SessionActionOptions extends ArchiveCallbacks {
    /**
     * Called only if the copying function resolves to true.
     */
    onAfterCopySessionMetadata?: () => void;
}

export interface SessionQuickAction extends Pick<ReturnType<typeof listSessionActions>[number], 'icon' | 'label'> {
    /**
     * Also the key of the handler that `onPress` runs.
     */
    id: SessionActionId;
    destructive: boolean;
    onPress: () => void;
}

type Router = Pick<ReturnType<typeof useRouter>, 'push' | 'replace' | 'dismissTo' | 'prefetch' | 'navigate'>;
/**
 * A record over all ids, so createActions finds a handler for whichever entries are offered.
 */
type Handlers = Record<SessionActionId, () => void>;

/** Resumes a session, and takes its pictures along if it goes on under another id. Its draft needs no help here. */
async function resumeWithPictures(session: Session): Promise<string | null> {
    const sessionId = await resumeSession(session);
    // A null result leaves the pictures under the old id. An unchanged id needs no move.
    if (sessionId !== null && sessionId !== session.id) movePictures(session.id, sessionId);
    return sessionId;
}

/**
 * Making the handlers starts nothing. The given session supplies the id and is the fallback for
 * when the store no longer holds it.
 */
function createHandlers(router: Router, session: Session, options: SessionActionOptions): Handlers {
    const { id } = session;
    // Read only when an action is chosen, since the menu may have been open for long.
    const latest = () => sessionOf(id) ?? session;
    /**
     * If the user has opened something else meanwhile, they may be writing there. The lists show them the new session.
     */
    const thenOpen = (start: (from: Session) => Promise<string | null>) => {
        // Taken at the press, because resume and fork call thenOpen inside their own arrows. Taken
        // any earlier, it could be the path from before the menu was opened.
        const startedAt = getShownPath();
        return async () => {
            // The running state covers this whole function, so it lasts until the new session is
            // known and the choice to open it is made.
            const sessionId = await start(latest());
            // The user has archived the session while it was being resumed, so its screen is about to close.
            if (sessionId === id && isSessionTaskRunning('archive', id)) return;
            // Null means there is nothing to open. If the user pressed fork on one session and has
            // since gone to the settings, the paths differ and they stay where they are.
            if (sessionId !== null && getShownPath() === startedAt) navigateToSession(router, sessionId);
        };
    };
    const copy = async (toClipboard: (from: Session) => Promise<boolean>) => {
        if (await toClipboard(latest())) options.onAfterCopySessionMetadata?.();
    };
    return {
        details: () => router.navigate(`${getSessionRoute(id)}/info`),
        resume: () => startSessionTask('resume', id, thenOpen(resumeWithPictures)),
        fork: () => startSessionTask('fork', id, thenOpen(forkSession)),
        duplicate: () => {
            // Asked again at the press, as the session may have changed since the menu was drawn.
            // If it can no longer be forked, nothing opens.
            if (canForkSession(storage.getState(), latest())) {
                Modal.show({ component: DuplicateSheet, props: { sessionId: id } });
            }
        },
        'copy-metadata': () => void copy(copySessionMetadataToClipboard),
        'copy-metadata-and-logs': () => void copy(copySessionMetadataAndLogsToClipboard),
        // `latest()` runs inside the task, so the session is read when the archiving starts and
        // not when the handlers are made.
        archive: () => startSessionTask('archive', id, () => archiveSession(latest(), options)),
    };
}

/**
 * Gives more than the menu needs: listSessionActions reads three of these flags, while `canResume`
 * and the subtitle are for callers of useSessionQuickActions. Copying metadata depends on the
 * developer mode alone, not on the session.
 */
function getOffers(state: StorageState, session: Session) {
    const { canResume, canShowResume, subtitle } = getSessionResume(state, session);
    return {
        canResume,
        canShowResume,
        resumeSessionSubtitle: subtitle,
        canFork: canForkSession(state, session),
        canCopySessionMetadata: state.localSettings.devModeEnabled,
    };
}

/**
 * Only offered entries reach the map, so the order and the choice stay with listSessionActions.
 */
function createActions(offers: ReturnType<typeof getOffers>, handlers: Handlers): SessionQuickAction[] {
    return listSessionActions(offers).map(({ id, icon, label }) => ({
        id,
        icon,
        label,
        destructive: id === 'archive',
        onPress: handlers[id],
    }));
}

/**
 * The cancel button is added here and not in the list of actions, so `actionItems` can be drawn
 * elsewhere without it.
 */
function showActions(session: Session, actions: readonly SessionQuickAction[]): void {
    Modal.alert(getSessionNameInDialog(session), undefined, [
        ...actions.map(({ label, destructive, onPress }) => ({
            text: label,
            style: destructive ? ('destructive' as const) : ('default' as const),
            onPress,
        })),
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}

/** All that a screen offers to do with the session it shows. */
export function useSessionQuickActions(session: Session, options: SessionActionOptions = {}) {
    const router = useRouter();
    const offers = useStorage((state) => getOffers(state, session));
    const handlers = createHandlers(router, session, options);
    const actionItems = createActions(offers, handlers);
    // The names here are those of single actions, and they stay available even when the menu
    // leaves the action out. A caller has to look at the offers, such as `canShowResume` or
    // `canFork`, before showing a button.
    return {
        ...offers,
        actionItems,
        // Shows the entries of the latest render. The menu does not change while it is open, which
        // is why the handlers read the session anew.
        showActionAlert: () => showActions(session, actionItems),
        openDetails: handlers.details,
        resumeSession: handlers.resume,
        resumingSession: useIsSessionTaskRunning('resume', session.id),
        forkSession: handlers.fork,
        forking: useIsSessionTaskRunning('fork', session.id),
        openDuplicateSheet: handlers.duplicate,
        copySessionMetadata: handlers['copy-metadata'],
        copySessionMetadataAndLogs: handlers['copy-metadata-and-logs'],
        canArchive: true,
        archiveSession: handlers.archive,
        archivingSession: useIsSessionTaskRunning('archive', session.id),
    };
}

// --- For rows of lists. There are many rows, so these hooks read the session only when the user asks for something.

/** Shows the menu of a session's actions. Undefined while the store has no such session. */
export function useSessionActionAlert(sessionId: string, options: SessionActionOptions = {}): (() => void) | undefined {
    const router = useRouter();
    // Selects a yes or no instead of the session, so a change within the session does not concern
    // the row.
    const isKnown = useStorage((state) => sessionId in state.sessions);
    // Has to stay below both hooks, since React needs them to run in the same order on each
    // render.
    if (!isKnown) return undefined;
    return () => {
        const state = storage.getState();
        // The session may have gone since the row was drawn, and then the press does nothing.
        const session = state.sessions[sessionId];
        if (!session) return;
        showActions(session, createActions(getOffers(state, session), createHandlers(router, session, options)));
    };
}

/**
 * Uses the same task key as the archive entry of the menus, so archiving begun in either place
 * shows as running in both. No callbacks are passed here, and a session that has left the store is
 * ignored.
 */
export function useSessionArchiveAction(sessionId: string): { archiveSession: () => void; archivingSession: boolean } {
    return {
        archiveSession: () => {
            const session = sessionOf(sessionId);
            if (session) startSessionTask('archive', sessionId, () => archiveSession(session));
        },
        archivingSession: useIsSessionTaskRunning('archive', sessionId),
    };
}
