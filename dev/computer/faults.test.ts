/*
 * Plants faults by text command in a simulated computer and checks what a phone then makes of its
 * answers and records. All tests share one phone, so the hook after each one switches leftover
 * faults off. With a count of 1 the fault shows once, and the next call or record is good again.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { RawRecordSchema } from '@/sync/transcript/rawRecord';
import { AppPhone } from './appPhone';

let phone: AppPhone;
beforeAll(async () => {
    phone = await AppPhone.start();
});
afterEach(() => phone.local.command('fault off'));
afterAll(() => phone.close());

// An answer under a wrong key reaches the caller as null, just like a real null, while one of the
// wrong shape arrives as it is.
test.each([
    ['wrongKey', null],
    ['null', null],
    ['wrongShape', { riddle: 42 }],
])('the next answer: %s', async (kind, answer) => {
    const { id } = await phone.local.computer.startSession();
    await phone.local.command(`fault callAnswer bash ${kind} 1`);
    const call = () => phone.callSession(id, 'bash', { command: 'echo fine' });
    expect(await call()).toEqual(answer);
    expect(await call()).toMatchObject({ stdout: 'fine\n' });
});

test('records that the app cannot read, each as often as asked for', async () => {
    const { computer, command } = phone.local;
    await command('fault record key 1');
    const sealed = await computer.startSession();
    // Started after the one key fault was used up, so this session opens and serves the remaining
    // steps.
    const { id, record } = await computer.startSession();
    await expect(phone.session(sealed.id)).rejects.toThrow('does not open');

    await command('fault record metadata 1');
    await record.updateMetadata(() => undefined);
    expect((await phone.session(id)).metadata).toBeNull();

    await command('fault record state 1');
    await record.updateState(() => undefined);
    await expect(phone.session(id)).rejects.toThrow('controlledByUser');
    await record.updateState(() => undefined);

    await command('fault record message 1');
    for (let message = 0; message < 2; message++) await record.append([NEWS]);
    const readable = (await phone.transcript(id)).map((entry) => RawRecordSchema.safeParse(entry).success);
    expect(readable).toEqual([false, true]);
});

const NEWS = { role: 'agent' as const, content: { type: 'event', id: 'e', data: { type: 'ready' } } };
