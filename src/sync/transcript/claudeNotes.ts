import { stripLeadingBlocks, stripLeadingTaskNotificationWrappers } from '@/wire/taskNotifications';

/** Where the result lies, or what a sub-agent has said. */
const LINE = /^(?:Read the output file to retrieve |Full transcript available at:)[^\n]*/;

/**
 * Claude Code writes its own notes in front of what the user says: that a command in the background has ended, what a
 * hook answers, how a goal stands. The first is always a notification. Without one all is the user's, however it looks.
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
