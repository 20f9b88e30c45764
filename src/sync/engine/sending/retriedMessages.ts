import type { SessionEncryption } from '@/encryption/sessionEncryption';
import { deepEqual } from '@/utils/values/deepEqual';
import { fieldsOf, textOrEmpty } from '@/utils/values/fields';
import { ownEntry } from '@/utils/values/ownEntry';
import { type MessageModeMeta, resolveMessageModeMeta } from '../../sessions/messageMeta';
import type { UnsentMessage } from '../../storage/persistence';
import type { EngineContext } from '../engineContext';
import { userRecord } from './outgoingRecords';

/**
 * A text that was not sent and is back in its composer stays the same message while neither its words nor its modes
 * change: only the relay's answer may have been lost, and the agent should hear it once.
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

/** The one of them that goes out again as it was. */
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

/** The relay has had them all the time. From their composer they would reach the agent a second time. */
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
