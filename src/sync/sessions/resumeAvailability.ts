import { t } from '@/text/t';
import { isKezMetadata } from '../agents/kezMetadata';
import type { Machine, Session } from '../records';
import { getResumeCommandBlock } from './resumeCommand';
import { isMachineOnline, isSessionOnline } from './sessionState';

export interface ResumeAvailability {
    canResume: boolean;
    /** Also true if the action only explains why the session cannot be resumed. */
    canShowResume: boolean;
    /** Says why the session cannot be resumed, or what resuming does. */
    subtitle: string;
    message: string;
}

const HIDDEN: ResumeAvailability = { canResume: false, canShowResume: false, subtitle: '', message: '' };

/** Whether an agent that has ended can go on with its session. `machine` is the session's own, if the account has it. */
export function getResumeAvailability(
    { metadata }: Pick<Session, 'metadata'>,
    machine: Machine | null,
    isConnected: boolean,
): ResumeAvailability {
    const offer = (text: string, canResume = false) => ({
        canResume,
        canShowResume: true,
        subtitle: text,
        message: text,
    });
    if (isConnected || isKezMetadata(metadata) || metadata?.capabilities?.resume === false) return HIDDEN;
    if (!metadata?.machineId) return offer(t('sessionInfo.resumeSessionMissingMachine'));
    if (!metadata.claudeSessionId && !metadata.codexThreadId) {
        return offer(t('sessionInfo.resumeSessionMissingBackendId'));
    }
    if (!machine) return offer(t('sessionInfo.resumeSessionSameMachineOnly'));
    if (!isMachineOnline(machine)) return offer(t('sessionInfo.resumeSessionMachineOffline'));
    if (machine.metadata?.resumeSupport?.rpcAvailable !== true) return HIDDEN;
    return offer(t('sessionInfo.resumeSessionSubtitle'), true);
}

/** Whether nobody will ever read what is written to a session. `machine` is its own, if the account has it. */
export function hasEndedForGood(session: Session, machine: Machine | null): boolean {
    if (isSessionOnline(session) || isKezMetadata(session.metadata) || getResumeCommandBlock(session)) return false;
    // While the computer is offline as well, the session may only be out of reach.
    return machine !== null && isMachineOnline(machine);
}
