import type { Message } from '@/sync/transcript/messageTypes';
import { fieldsOf } from '@/utils/values/fields';

/** A message that the user wrote and the app accepted. */
export interface WrittenMessage {
    sessionId: string;
    /** The text that shows in the transcript, and also the name of the message's picture. */
    label: string;
    /** Counts the starts of the app before the message was written. */
    run: number;
    hasPicture: boolean;
    /** All reasons that the phone has ever shown for why the message was not sent. */
    reasons: Set<string>;
    wasSeenFailed: boolean;
}

/** The label of a user's text or picture. Undefined for any other message. */
export function labelOf(message: Message): unknown {
    if (message.kind === 'user-text') return message.displayText;
    return message.kind === 'tool-call' && message.tool.name === 'file' ? fieldsOf(message.tool.input).name : undefined;
}

const find = (messages: readonly Message[], kind: Message['kind'], label: string) =>
    messages.filter((message) => message.kind === kind && labelOf(message) === label);

/**
 * Each message must either arrive once, with its picture, or show as not sent until its writer has seen that, with a
 * true reason that does not change. `shown` is what the phone shows of the session, and `stored` is its whole
 * transcript at the relay.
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

/**
 * Messages from one run of the app must reach the agent in the order in which they were written, each picture before
 * its text.
 */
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
