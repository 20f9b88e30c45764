/*
 * Collects the starts of all sessions first and then carries them out. The groups come first:
 * bots, worktrees, projects, and one session under the account secret. Plain sessions then fill
 * the list up to the total. The total therefore includes the groups, and if they already exceed
 * it, the list is simply longer.
 */
import type { Metadata } from '@/wire/metadata';
import type { SessionStart } from '../../computer';
import { createCleanRepository } from '../../scratch/repository';
import { createWorktree } from '../../scratch/worktree';
import { count, type Scene } from '../scene';

const DAY_MS = 24 * 60 * 60 * 1000;
const TASKS = [
    'Fix the login test',
    'Make the list scroll smoothly',
    'Why does the build fail on Fridays?',
    'Write the release notes',
    'Remove the old payment code, and whatever nobody needs once it is gone',
    'Übersetze die Fehlermeldungen',
] as const;

/**
 * Reads pairs: "bots 3 projects 4" gives { bots: 3, projects: 4 }. Only the last name can go
 * without its number and then counts as 1; in "bots projects 4" the second word would be read as a
 * number and refused. A repeated name keeps its last number.
 */
function groupsFrom(args: string[]): Record<string, number> {
    const groups: Record<string, number> = {};
    for (let index = 0; index < args.length; index += 2) groups[args[index]!] = count(args[index + 1], 1);
    const unknown = Object.keys(groups).find(
        (name) => !['bots', 'worktrees', 'projects', 'archive-days'].includes(name),
    );
    if (unknown) throw new Error(`Not a group of sessions: ${unknown}`);
    return groups;
}

/**
 * Title and last message share one time, so the two cannot disagree about a session's age.
 */
function named(text: string, at: number): Partial<Metadata> {
    return { summary: { text, updatedAt: at }, lastMeaningfulMessageAt: at };
}

export const sessions: Scene = {
    name: 'sessions',
    usage: '1000 [bots 3] [worktrees 5] [projects 4] [archive-days 10]',
    help: 'A long home list; one session in it lies under the account secret',
    run: async (computer, [total, ...args]) => {
        const { bots = 0, worktrees = 0, projects = 0, 'archive-days': archiveDays = 0 } = groupsFrom(args);
        const starts: SessionStart[] = [];
        const now = Date.now();
        const { scratch, keys, pace } = computer;

        for (let bot = 1; bot <= bots; bot++) {
            // One id serves both as the bot and as its workspace.
            const id = pace.id();
            const metadata = {
                bot: { id, name: `Bot ${bot}`, username: `bot-${bot}`, workspaceId: id, orderKey: `${bot}` },
            };
            starts.push({ harness: 'kez', metadata: { ...named(`Bot ${bot}`, now), ...metadata } });
        }
        for (let worktree = 1; worktree <= worktrees; worktree++) {
            // All worktrees belong to the same repository, "app"; the random part keeps their
            // names apart over several calls.
            const path = await createWorktree(scratch, scratch.inside('app'), `list-${pace.id().slice(0, 6)}`);
            starts.push({ path, metadata: named(`Worktree ${worktree}`, now) });
        }
        for (let project = 1; project <= projects; project++) {
            const { path } = await createCleanRepository(scratch, `project-${pace.id().slice(0, 6)}`);
            // Each project gets three sessions in one folder, so "projects 4" adds 12 to the list.
            for (const task of TASKS.slice(0, 3)) {
                starts.push({ harness: 'kez', path, metadata: named(task, now) });
            }
        }
        const wanted = count(total, 100);
        // This seal needs the account secret, so without it the session is left out.
        if (keys.knowsSecret) {
            starts.push({ seal: keys.accountSeal(), metadata: named('Under the account secret', now) });
        }
        while (starts.length < wanted) {
            // The first sessions are active; the others were last used some time in the past days.
            const index = starts.length;
            // Spreads the sessions evenly into the past, over at least three days. With 100 wanted
            // and 10 archive days, number 50 was used five days ago; without archive days, one and
            // a half.
            const at = now - Math.floor((index / wanted) * Math.max(archiveDays, 3) * DAY_MS);
            // The same border as for "active" below: up to 20 active, from 21 archived, so no
            // session is both.
            const archived = archiveDays > 0 && index > 20;
            starts.push({
                createdAt: at,
                active: index <= 20,
                metadata: {
                    ...named(`${pace.pick(TASKS)} (${index})`, at),
                    ...(archived && { lifecycleState: 'archived', lifecycleStateSince: at }),
                },
            });
        }
        // One at a time, so that a list of 1000 does not start all its sessions at once.
        for (const start of starts) await computer.startSession(start);
        return `${starts.length} sessions`;
    },
};
