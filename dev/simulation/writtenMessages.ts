import type { Message } from '@/sync/transcript/messageTypes';
import { fieldsOf } from '@/utils/values/fields';

/** What a user wrote and the phone took. */
export interface WrittenMessage {
    sessionId: string;
    /** Shown for its text, and the name of its picture. */
    label: string;
    /** In which run of the app. */
    run: number;
    hasPicture: boolean;
    /** Each thing that the phone has said about why it was not sent. */
    reasons: Set<string>;
    wasSeenFailed: boolean;
}

/** Of a user's text or picture. */
export function labelOf(message: Message): unknown {
    if (message.kind === 'user-text') return message.displayText;
    return message.kind === 'tool-call' && message.tool.name === 'file' ? fieldsOf(message.tool.input).name : undefined;
}

const find = (messages: readonly Message[], kind: Message['kind'], label: string) =>
    messages.filter((message) => message.kind === kind && labelOf(message) === label);

/**
 * Each message arrives once, with its picture, or shows as not sent for its true reason until its writer has seen that.
 * `shown` is what the phone shows of their session, `stored` the whole of it at the relay.
 */
export function checkFates(
    written: readonly WrittenMessage[],
    shown: readonly Message[],
    stored: readonly Message[],
    isWhole: boolean,
): string[] {
    return written.flatMap(({ label, hasPicture, reasons, wasSeenFailed }) => {
        const texts = find(shown, 'user-text', label);
        const hasArrived = find(stored, 'user-text', label).length > 0;
        const isFailed = texts.some((text) => text.kind === 'user-text' && text.sendError);
        const mayBeAbsent = hasArrived ? !isWhole : wasSeenFailed;
        const pictures = find(hasArrived ? stored : shown, 'tool-call', label);
        const faults = {
            [`shows ${texts.length} times`]: texts.length > 1 || (texts.length === 0 && !mayBeAbsent),
            'shows as not sent, and the relay has it': hasArrived && isFailed,
            'passes for sent, and the relay lacks it': !hasArrived && texts.length > 0 && !isFailed,
            'is without its picture': hasPicture && (hasArrived || isFailed) && pictures.length !== 1,
            'changed its reason': !hasArrived && reasons.size > 1,
            'was given up for a session that is there': [...reasons].some((reason) => reason.includes('does not know')),
        };
        return Object.keys(faults).flatMap((fault) => (faults[fault] ? `"${label}" ${fault}` : []));
    });
}

/** What the app sends in one run reaches the agent as it was written: each picture ahead of its text. */
export function checkOrder(written: readonly WrittenMessage[], stored: readonly Message[]): string[] {
    const latest = new Map<number, number>();
    return written.flatMap(({ label, run }) =>
        [...find(stored, 'tool-call', label), ...find(stored, 'user-text', label)].flatMap(({ order = 0 }) => {
            const isLate = order < (latest.get(run) ?? 0);
            latest.set(run, order);
            return isLate ? `"${label}" has overtaken what was written before it` : [];
        }),
    );
}
