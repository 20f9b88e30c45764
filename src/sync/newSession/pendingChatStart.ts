import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import type { Metadata } from '@/wire/metadata';
import { agentTypeOf } from '../agents/agentTypeOf';
import { isKezMetadata } from '../agents/kezMetadata';
import { getKezReasoningSelection, getKezSelectedModelKey } from '../agents/kezModels';
import { engineAccess } from '../engineAccess';
import { joinTexts, returnToDraft } from '../ops/sessionDraft';
import type { JorviAgentTarget } from '../ops/spawnSession';
import type { Session } from '../records';
import { userAlert } from '../userAlert';
import { failPendingChat, getPendingChat, type PendingChat, settlePendingChat } from './pendingChats';
import { SessionStarter, type StarterView, type StartRequest } from './start/sessionStarter';

function kezTargetOf({ workspace, project }: Metadata): JorviAgentTarget | null {
    if (workspace?.id) return { kind: 'workspace', id: workspace.id };
    return project?.id ? { kind: 'project', id: project.id } : null;
}

/**
 * A request for a new session in the same place, with the same agent and modes. It brings an empty prompt of its own,
 * so the start neither sends nor clears what was typed in the form for new sessions.
 */
export function newSessionLikeSession(session: Session): Omit<StartRequest, 'openSession'> {
    const { metadata } = session;
    const kez = isKezMetadata(metadata) ? metadata : null;
    const path = metadata?.path.trim();
    const modelMode = session.modelMode ?? (kez && getKezSelectedModelKey(kez));
    return {
        selectedMachineId: metadata?.machineId ?? null,
        selectedPath: path ? formatPathRelativeToHome(path, metadata?.homeDir) : null,
        sessionType: 'simple',
        worktreeKey: null,
        agentType: agentTypeOf(metadata),
        permissionMode:
            session.permissionMode ??
            kez?.currentOperatingModeCode ??
            kez?.permissionMode ??
            kez?.session?.permissionMode ??
            null,
        modelMode,
        effortLevel: session.effortLevel ?? (kez && getKezReasoningSelection(kez, modelMode)),
        jorviAgentTarget: kez && kezTargetOf(kez),
        input: '',
        attachments: [],
    };
}

let chain: Promise<unknown> = Promise.resolve();

/** One start at a time, in the order of the presses. */
export function enqueueStart(job: () => Promise<unknown>): void {
    chain = chain.then(job, job);
}

/** The start belongs to no screen: its questions and errors appear on whichever screen the person is by then. */
export function startPendingChat(id: string, like: Session, dialogs: Omit<StarterView, 'showPhase'>): void {
    enqueueStart(async () => {
        const starter = new SessionStarter({ ...dialogs, showPhase: () => {} }, 'chat');
        const openSession = (sessionId: string) => handOverPendingChat(id, sessionId);
        const hasStarted = await starter.start({ ...newSessionLikeSession(like), openSession }).catch(() => false);
        if (!hasStarted) retirePendingChat(id);
    });
}

/**
 * Sends the chat's queued messages to its session, in order. What cannot be sent becomes the session's draft before the
 * session takes the chat's place.
 */
export function handOverPendingChat(id: string, sessionId: string): void {
    const chat = getPendingChat(id);
    if (chat?.status === 'starting' && chat.sessionId === null) void deliverAndSettle(id, sessionId, chat.queued);
}

export async function deliverAndSettle(id: string, sessionId: string, queued: readonly string[]): Promise<void> {
    let sent = 0;
    while (sent < queued.length && (await deliver(sessionId, queued[sent]!))) sent++;
    const chat = getPendingChat(id);
    const draft = joinTexts([...(chat?.queued ?? queued).slice(sent), chat?.draft ?? '']);
    writeDraft(sessionId, draft);
    settlePendingChat(id, sessionId);
}

/** Adds a chat's unsent text to the draft of its session, in front of what somebody has typed there meanwhile. */
export function writeDraft(sessionId: string, text: string): void {
    returnToDraft(sessionId, text);
}

async function deliver(sessionId: string, text: string): Promise<boolean> {
    try {
        return await engineAccess().sendMessage(sessionId, text.trim(), { source: 'new_session' });
    } catch (error) {
        userAlert(t('common.error'), errorMessage(error, 'Failed to send the first message'));
        return false;
    }
}

/**
 * What was written in a chat that still waits for its session, and the session beside which it was opened. Null for any
 * other chat.
 */
export function waitingTextOf({ status, sessionId, anchorSessionId, queued, draft }: PendingChat) {
    const text = joinTexts([...queued, draft]);
    return status === 'starting' && sessionId === null && text ? { sessionId: anchorSessionId, text } : null;
}

export function returnPendingChatDraft(id: string): void {
    const chat = getPendingChat(id);
    const waiting = chat && waitingTextOf(chat);
    if (waiting) returnToDraft(waiting.sessionId, waiting.text);
}

/** Ends a chat that will not get a session. Its whole text goes back to the session beside which it was opened. */
export function retirePendingChat(id: string): void {
    returnPendingChatDraft(id);
    failPendingChat(id);
}
