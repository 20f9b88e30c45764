import { useState } from 'react';
import { useStore } from 'zustand';
import { kezCanUseShell } from '@/sync/agents/kezCapabilities';
import { getGitStatusFiles } from '@/sync/files/gitStatusFiles';
import type { GitStatusFiles } from '@/sync/records';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { useFilesChangedAt } from '@/sync/storage/hooks/workingCopyHooks';
import { storage } from '@/sync/storage/storage';
import { JorviError } from '@/utils/errors/jorviError';
import { ownEntry } from '@/utils/values/ownEntry';
import { useAskWhileShown } from './useAskWhileShown';
import { useSessionPathKey } from './useSessionPathKey';

export type WorkingCopyState =
    | { kind: 'loading' }
    /** No list is known, and the computer has not given one. */
    | { kind: 'unanswered' }
    | { kind: 'noRepository' }
    /** `isOld`: the computer has not answered since, so the list may be outdated. */
    | { kind: 'listed'; changes: GitStatusFiles; isOld: boolean };

export interface WorkingCopy {
    state: WorkingCopyState;
    /** What the computer itself gave as the reason for having no answer. */
    reason?: string;
    /** Undefined where asking again cannot help. */
    retry?: () => void;
}

interface Options {
    /** Called with each answer, even if nothing has changed. */
    onAnswer?: (changes: GitStatusFiles) => void;
    /** Asks again whenever this changes. */
    since?: number;
}

/**
 * The changed files of a session's folder. Git is asked whenever the screen comes to the front, when the phone's
 * connection or the computer is back, and when an agent that works there may have changed files. If that fails, the last
 * list stays. "No repository" is shown only if git has said so.
 */
export function useGitStatusFiles(sessionId: string, { onAnswer, since }: Options = {}): WorkingCopy {
    const pathKey = useSessionPathKey(sessionId);
    const known = useStore(storage, ({ pathGitStatusFiles }) => ownEntry(pathGitStatusFiles, pathKey ?? ''));
    const hasShell = useStore(storage, ({ sessions }) => kezCanUseShell(ownEntry(sessions, sessionId)?.metadata));
    const changedAt = useFilesChangedAt(sessionId);
    const isDataReady = useIsDataReady();
    const [tries, setTries] = useState(0);
    const [outcome, setOutcome] = useState<{ pathKey: string; hasAnswered: boolean; reason?: string } | null>(null);
    useAskWhileShown(sessionId, [pathKey, tries, since, changedAt].join(), () => {
        if (!pathKey) return;
        let isCurrent = true;
        const end = (hasAnswered: boolean, reason?: string) => setOutcome({ pathKey, hasAnswered, reason });
        void getGitStatusFiles(sessionId).then(
            (changes) => {
                // Stored even if the next list has been asked for meanwhile: beside a working agent that may happen to
                // each of them on a slow line, and then none would ever show. They come in their order.
                storage.getState().applyGitStatusFiles(pathKey, changes);
                if (!isCurrent) return;
                end(true);
                // The store keeps its old object if the new list is equal, and that object is the one to pass on.
                const held = storage.getState().pathGitStatusFiles[pathKey];
                if (held) onAnswer?.(held);
            },
            (cause) => isCurrent && end(false, cause instanceof JorviError ? cause.message : undefined),
        );
        return () => {
            isCurrent = false;
        };
    });

    const retry = () => {
        setOutcome(null);
        setTries((count) => count + 1);
    };
    const hasAnswered = outcome?.pathKey === pathKey ? outcome?.hasAnswered : undefined;
    // Once the sessions are known, a missing folder means that there is nobody to ask.
    const hasFailed = pathKey ? hasAnswered === false : isDataReady;
    let state: WorkingCopyState = { kind: hasAnswered ? 'noRepository' : 'loading' };
    if (known) state = { kind: 'listed', changes: known, isOld: hasFailed };
    else if (hasFailed) state = { kind: 'unanswered' };
    return { state, reason: outcome?.reason, ...(hasShell && pathKey && { retry }) };
}
