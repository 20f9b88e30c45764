import { createHash } from 'node:crypto';
import { encodeBase64 } from '@/encryption/base64';
import { sodium } from '@/platform/cryptography/sodium';
import type { Account } from '../relay/accountContext';
import type { Relay } from '../relay/startRelay';
import { AccountKeys } from './accountKeys';

/** The secret of a fixed account, different for each name. Only for a relay on this machine: anybody can derive it. */
export function testAccountSecret(name = 'ada'): Uint8Array {
    return createHash('sha256').update(`ombrix test account ${name}`).digest();
}

export interface TestAccount {
    account: Account;
    keys: AccountKeys;
    /** What the app stores after sign-in, and what a person types to restore the account. */
    credentials: { token: string; secret: string };
}

export async function openTestAccount(relay: Relay, name?: string): Promise<TestAccount> {
    await sodium.ready;
    const secret = testAccountSecret(name);
    const account = relay.accounts.open(encodeBase64(sodium.signKeyPairFromSeed(secret).publicKey));
    return {
        account,
        keys: await AccountKeys.ofSecret(secret, { legacy: false }),
        credentials: { token: account.token, secret: encodeBase64(secret, 'base64url') },
    };
}
