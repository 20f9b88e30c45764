/*
 * Builds the plain records for a user's text and for an uploaded picture, and seals either one for
 * the outbox. `userRecord` and `fileRecord` only shape data; `sealRecord` encrypts such a record
 * and normalizes the same plain object for the transcript, so both forms carry one local id.
 */
import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { random } from '@/platform/cryptography/random';
import type { Clock } from '@/utils/async/time';
import { systemPrompt } from '../../agents/systemPrompt';
import type { MessageDeliveryMeta, MessageModeMeta } from '../../sessions/messageMeta';
import type { NormalizedMessage } from '../../transcript/messageTypes';
import { normalizeRawMessage } from '../../transcript/normalizeRawMessage';
import type { UploadedAttachment } from './attachments';
import type { OutboxEntry } from './outbox';

/** A record on its way to the relay, and what the transcript shows until the relay sends it back. */
export interface OutgoingRecord {
    entry: Omit<OutboxEntry, 'messageId'>;
    shown: NormalizedMessage | undefined;
}

/**
 * Pass the old `localId` to send a message again under the same id; without it each call makes a
 * new one.
 */
export async function sealRecord(
    kind: OutboxEntry['kind'],
    record: object,
    encryption: SessionEncryption,
    clock: Clock,
    localId = random.uuid(),
): Promise<OutgoingRecord> {
    return {
        entry: { kind, localId, content: await encryption.encryptRawRecord(record) },
        shown: normalizeRawMessage(localId, localId, clock.now(), record),
    };
}

export function userRecord(
    text: string,
    delivery: MessageDeliveryMeta,
    modes: MessageModeMeta,
    displayText: string | undefined,
): object {
    // `openTaken` strips the delivery fields and compares the rest with a record rebuilt here, so
    // a new delivery field must be stripped there too, or unchanged retries stop matching.
    return {
        role: 'user',
        content: { type: 'text', text },
        meta: {
            sentFrom: 'android',
            ...delivery,
            appendSystemPrompt: systemPrompt,
            ...modes,
            ...(displayText && { displayText }),
        },
    };
}

/** The record with which the transcript refers to an uploaded picture. */
export function fileRecord(
    id: string,
    { ref, name, size, width, height, thumbhash }: UploadedAttachment,
    clock: Clock,
): object {
    // A width or height of 0 drops the thumbhash too.
    const image = width > 0 && height > 0 ? { width, height, ...(thumbhash && { thumbhash }) } : undefined;
    return {
        role: 'session',
        content: {
            type: 'session',
            data: {
                id,
                time: clock.now(),
                role: 'user',
                ev: { t: 'file', ref, name, size, ...(image && { image }) },
            },
        },
    };
}
