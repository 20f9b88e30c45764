/*
 * Gathers what is needed to find out why a computer is unreachable, and words it as a prompt. The
 * latest session of a known computer picks the computer and the project; without one, the computer
 * that was active last is taken. Every text has a fixed fallback, so the result is complete even
 * with no computers and no sessions.
 */
import { lastPathSegment } from '@/utils/paths/lastPathSegment';
import { firstPresent } from '@/utils/strings/firstPresent';
import { sortByChange } from '../storage/sessionList/latestSessions';
import type { SessionsData } from '../storage/sessionList/sessionListViewData';
import { findMachineChoice, type MachineChoice } from './machineChoices';

interface OfflineMachineTroubleshooting {
    machineName: string;
    projectName: string;
    jorviHomeDir: string;
    /** For an agent on the computer, which can read the logs there. */
    aiPrompt: string;
}

/** Null where a path has no last part. */
export function projectNameFromPath(path: string | null | undefined): string | null {
    // `||` and not `??`, because an empty last part must become null too.
    return lastPathSegment(path?.trim() ?? '') || null;
}

/**
 * Gives undefined when no text is present, which lets the callers chain their fallbacks with `??`.
 */
const firstWords = (...texts: Parameters<typeof firstPresent>) => firstPresent(...texts)?.trim();

/** About the computer that was worked on last, whether it is online or not. */
export function buildOfflineMachineTroubleshooting(
    choices: readonly MachineChoice[],
    sessions: SessionsData | null,
): OfflineMachineTroubleshooting {
    // Sessions whose computer is no longer listed are passed over, even if they are newer. Their
    // path and project are not used either.
    const session = sortByChange(sessions).find(({ metadata }) => findMachineChoice(choices, metadata?.machineId));
    // Among equal times the earlier choice stays, as `>=` keeps `best`. An empty list gives null.
    const machine = session
        ? findMachineChoice(choices, session.metadata?.machineId)
        : choices.reduce<MachineChoice | null>(
              (best, next) => (best && best.activeAt >= next.activeAt ? best : next),
              null,
          );

    const machineName = firstWords(machine?.name) ?? 'this machine';
    const projectName =
        firstWords(session?.metadata?.project?.name) ?? projectNameFromPath(session?.metadata?.path) ?? 'Ombrix';
    // The daemon's own directory goes before that of Kez, and the session's copy serves only when
    // neither machine tells one.
    const jorviHomeDir =
        firstWords(
            machine?.jorviMachine?.metadata?.jorviHomeDir,
            machine?.kezMachine?.metadata?.jorviHomeDir,
            session?.metadata?.jorviHomeDir,
        ) ?? '~/.jorvi';
    const aiPrompt = `In ${jorviHomeDir}, diagnose why Ombrix cannot reach "${machineName}" for project "${projectName}".`;
    return { machineName, projectName, jorviHomeDir, aiPrompt };
}
