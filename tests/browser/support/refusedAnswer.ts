import { expect } from 'vitest';
import type { Session } from '../../../dev/computer/session';
import type { Account } from '../../../dev/relay/accountContext';

/**
 * Makes the computer keep the next answer to a permission request waiting. The returned function lets it fail as soon as
 * the answer is there.
 */
export function holdNextAnswer({ context: { calls } }: Account, session: Session): () => Promise<void> {
    const answerCall = calls.get(session.id)!;
    let fail: (() => void) | undefined;
    calls.set(session.id, async (name, params) => {
        if (name !== 'permission') return answerCall(name, params);
        calls.set(session.id, answerCall);
        await session.record.seal.open(params);
        return new Promise((resolve) => {
            fail = () => resolve({ ok: false, error: 'The agent is busy' });
        });
    });
    return async () => {
        await expect.poll(() => fail).toBeDefined();
        fail?.();
    };
}
