import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { AppPhone } from './appPhone';

let phone: AppPhone;
beforeAll(async () => {
    phone = await AppPhone.start();
});
afterAll(() => phone.close());

test('a message starts a turn that asks before it edits, and closes everything it opened', async () => {
    const session = await phone.local.computer.startSession();
    await phone.send(session.id, 'Add a note about tea');
    const id = await vi.waitFor(async () => {
        const [request] = Object.keys((await phone.session(session.id)).state.requests ?? {});
        return request ?? Promise.reject(new Error('Nothing asked yet'));
    });
    await phone.callSession(session.id, 'permission', { id, approved: true });
    await vi.waitFor(async () => expect((await phone.session(session.id)).metadata?.summary).toBeDefined());
    expect((await phone.session(session.id)).state.completedRequests?.[id]?.status).toBe('approved');
});
