import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { deepEqual } from '@/utils/values/deepEqual';
import { fieldsOf, textOrEmpty } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import { type MessageModeMeta, resolveMessageModeMeta } from '../../sessions/messageMeta';
import type { UnsentMessage } from '../../storage/persistence';
import type { EngineContext } from '../engineContext';
import { userRecord } from './outgoingRecords';

/**
 * A text that was not sent and went back into the composer is sent again under its old id if its words and its modes
 * are unchanged. The first attempt may have arrived with only its answer lost, and the agent should get the text once.
 */

async function openTaken(keys: SessionEncryption, { content }: UnsentMessage) {
    const record = fieldsOf(await keys.decryptRaw(content));
    const { expectsAcceptance: _, queuedWhileBusy: __, displayText: ___, ...meta } = fieldsOf(record.meta);
    const text = textOrEmpty(fieldsOf(record.content).text);
    return {
        text,
        isIn: (modes: MessageModeMeta) => deepEqual({ ...record, meta }, userRecord(text, {}, modes, undefined)),
    };
}

/** Finds the message among `taken` that is now being sent again unchanged. */
export async function findRetried(
    keys: SessionEncryption,
    taken: readonly UnsentMessage[],
    text: string,
    modes: MessageModeMeta,
): Promise<UnsentMessage | undefined> {
    for (const message of taken) {
        const before = await openTaken(keys, message);
        if (before.text === text && before.isIn(modes)) return message;
    }
    return undefined;
}

/**
 * Removes texts from their composer that have reached the relay after all. Otherwise the user might send them a second
 * time.
 */
export async function clearRetried(engine: EngineContext, arrived: readonly UnsentMessage[]): Promise<void> {
    for (const message of arrived) {
        const { sessionId, isTakenBack } = message;
        if (!isTakenBack) continue;
        const keys = engine.account?.encryption.getSessionEncryption(sessionId);
        const before = keys && (await openTaken(keys, message));
        const { sessions, settings } = engine.storage.getState();
        const session = ownEntry(sessions, sessionId);
        if (before && session && before.isIn(resolveMessageModeMeta(session, settings))) {
            engine.operations.takeOutOfDraft(sessionId, before.text);
        }
    }
}
