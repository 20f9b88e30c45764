/*
 * Pairs a simulated computer with test accounts and checks who can read its machine record
 * afterwards. `answer` does the phone's half over HTTP, and `hostSeenBy` then opens the record
 * with that account's own keys, so a host name proves both the listing and the right key. Each
 * test gets a fresh, unpaired computer, because pairing changes its account and keys.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { Encryption } from '@/encryption/encryption';
import { encryptBox } from '@/encryption/libsodium';
import { type Local, startLocal } from '../startLocal';
import { eventually } from './appPhone';
import { openTestAccount, testAccountSecret } from './testAccount';

let local: Local;
beforeEach(async () => {
    local = await startLocal({ tempo: 0, control: true });
});
afterEach(() => local.close());

/** Answers a link as the phone of the account `name` does after scanning it. */
async function answer(link: string, name: string, response: Uint8Array): Promise<void> {
    const { token } = (await openTestAccount(local.relay, name)).credentials;
    const publicKey = decodeBase64(link.slice(link.indexOf('?') + 1));
    const headers = {
        Authorization: `Bearer ${token}`,
        'X-Ombrix-Client': 'android/1',
        'Content-Type': 'application/json',
    };
    // The response is encrypted to the public key from the link, so the relay that carries it
    // cannot read the account's key material.
    const body = { publicKey: encodeBase64(publicKey), response: encodeBase64(encryptBox(response, publicKey)) };
    const sent = await fetch(`${local.relay.url}/v1/auth/response`, {
        method: 'POST',
        headers,
        body: JSON.stringify(body),
    });
    expect(sent.ok).toBe(true);
}

async function hostSeenBy(name: string): Promise<string | undefined> {
    const encryption = await Encryption.create(testAccountSecret(name));
    const [machine] = (await openTestAccount(local.relay, name)).account.machines.list();
    // No machine and an inactive one both give undefined, which is how the last pairing shows that
    // the computer has left the first account.
    if (!machine?.active) return undefined;
    const { id, dataEncryptionKey: key, metadata } = machine;
    // The machine's key must be set up before its encryption is asked for. Null stands for a
    // record without a data key of its own, as the legacy pairing leaves it.
    await encryption.initializeMachines([[id, key ? await encryption.decryptEncryptionKey(key) : null]]);
    return (await encryption.getMachineEncryption(id)!.decryptMetadata(machine.metadataVersion, metadata))?.host;
}

test.each(['with the content key', 'with the account secret, as old daemons'])('pairing %s', async (way) => {
    const legacy = way.includes('secret');
    const output = await local.command(legacy ? 'pair legacy' : 'pair');
    const secret = testAccountSecret('eve');
    const { contentDataKey } = await Encryption.create(secret);
    // The link is the last line of the output. An old daemon gets the bare account secret, a new
    // one a zero byte followed by the content key.
    await answer(output.split('\n').at(-1)!, 'eve', legacy ? secret : Uint8Array.of(0, ...contentDataKey));
    await eventually(async () => expect(await hostSeenBy('eve')).toBe('ada-laptop'));
    expect(local.computer.account.machines.list()[0]!.dataEncryptionKey === null).toBe(legacy);
    expect(local.computer.keys.knowsSecret).toBe(legacy);
});

test('a computer that another account pairs leaves the first, and one that is paired again stays readable under a new key', async () => {
    const pairWith = async (name: string) => {
        const { contentDataKey } = await Encryption.create(testAccountSecret(name));
        await answer(await local.pairingLink(), name, Uint8Array.of(0, ...contentDataKey));
        await eventually(async () => expect(await hostSeenBy(name)).toBe('ada-laptop'));
    };
    await pairWith('eve');
    const { id, dataEncryptionKey } = local.computer.account.machines.list()[0]!;
    await pairWith('eve');
    // `pairWith` may return too early the second time, since the record from the first pairing
    // already shows the host to eve. Only the higher version tells that the record has been
    // written again, so the key is compared after that.
    await eventually(() => expect(local.computer.account.machines.get(id)?.metadataVersion).toBe(2));
    expect(local.computer.account.machines.list()).toMatchObject([{ id }]);
    expect(local.computer.account.machines.get(id)?.dataEncryptionKey).not.toBe(dataEncryptionKey);
    expect(await hostSeenBy('eve')).toBe('ada-laptop');
    await pairWith('mallory');
    expect(await hostSeenBy('eve')).toBeUndefined();
});

test('commands over HTTP answer as the prompt does', async () => {
    const play = async (line: string) => {
        const headers = { 'Content-Type': 'application/json' };
        const body = JSON.stringify({ line });
        const answered = await fetch(`${local.relay.url}/dev/command`, { method: 'POST', headers, body });
        return [answered.status, await answered.text()];
    };
    // A command that works is answered with its output as JSON, one that fails with status 400 and
    // the bare message. Setting the gate needs no pairing, but a turn does.
    expect(await play('gate deny')).toEqual([200, '{"output":"Every instruction is refused"}']);
    expect(await play('turn')).toEqual([400, 'Not paired yet: "pair" gives a link']);
});
