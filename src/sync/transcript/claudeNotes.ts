import { stripLeadingBlocks, stripLeadingTaskNotificationWrappers } from '@/wire/taskNotifications';

/** A line between the notes that says where to find a command's output or a sub-agent's transcript. */
const LINE = /^(?:Read the output file to retrieve |Full transcript available at:)[^\n]*/;

/**
 * Removes the notes that Claude Code writes in front of the user's text, for example that a command in the background
 * has ended, what a hook has answered, or how a goal stands. The first note is always a task notification. Without one
 * the whole text is the user's, even where it looks like a note.
 */
export function stripLeadingNotes(text: string): string {
    let rest = stripLeadingTaskNotificationWrappers(text);
    if (rest === text) return text;
    for (let before = ''; rest !== before; ) {
        before = rest;
        rest = stripLeadingBlocks(rest, 'system-reminder').replace(LINE, '').trimStart();
        rest = stripLeadingTaskNotificationWrappers(rest);
    }
    return rest;
}
