/*
 * Turns the permissions that a caller has worked out into the menu entries of a session, with
 * translated labels and in a fixed order. It reads no state of its own, so the result is only as
 * fresh as the flags passed in.
 */
import { t } from '@/text/t';
import type { SESSION_ACTION_SHORTCUTS } from '@/utils/input/shortcuts';

/**
 * The handlers are a record over this type, so a new shortcut key does not compile until it has a
 * handler, too.
 */
export type SessionActionId = keyof typeof SESSION_ACTION_SHORTCUTS;

/** Which actions fit a session now. Details and archiving always do. */
interface SessionActionOffers {
    canShowResume: boolean;
    /**
     * Governs two entries, fork and duplicate.
     */
    canFork: boolean;
    canCopySessionMetadata: boolean;
}

/** The actions, in the order of the menus. */
export function listSessionActions({ canShowResume, canFork, canCopySessionMetadata }: SessionActionOffers) {
    const copyLabel = t('sessionInfo.copyMetadata');
    // `as const` keeps each id as a literal, and `satisfies` checks it against the shortcut keys.
    const actions = [
        { id: 'details', icon: 'information-circle-outline', label: t('profile.details'), isOffered: true },
        {
            id: 'resume',
            icon: 'play-circle-outline',
            label: t('sessionInfo.resumeSession'),
            isOffered: canShowResume,
        },
        { id: 'fork', icon: 'git-branch-outline', label: t('session.forkAction'), isOffered: canFork },
        { id: 'duplicate', icon: 'time-outline', label: t('session.duplicateAction'), isOffered: canFork },
        { id: 'copy-metadata', icon: 'bug-outline', label: copyLabel, isOffered: canCopySessionMetadata },
        {
            id: 'copy-metadata-and-logs',
            icon: 'document-text-outline',
            label: `${copyLabel} & Client Logs`,
            isOffered: canCopySessionMetadata,
        },
        { id: 'archive', icon: 'archive-outline', label: t('session.archiveAction'), isOffered: true },
    ] as const satisfies readonly { id: SessionActionId; icon: string; label: string; isOffered: boolean }[];
    // With all three flags false, details and archive remain.
    return actions.filter(({ isOffered }) => isOffered);
}
