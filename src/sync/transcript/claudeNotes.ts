import { stripLeadingTaskNotificationWrappers } from '@/wire/taskNotifications';

const OUTPUT_FILE = /^Read the output file [^\n]*/;

/** Claude Code writes its own notes, as of a command in the background that has ended, in front of what the user says. */
export function stripLeadingNotes(text: string): string {
    for (let rest = text; ; ) {
        const next = stripLeadingTaskNotificationWrappers(rest);
        if (next === rest) return rest;
        rest = next.replace(OUTPUT_FILE, '').trimStart();
    }
}
