import { z } from 'zod';
import type { Account } from '../accountContext';
import { bytes } from '../http/fields';
import { accountRoute, openRoute, Refusal, type Route } from '../http/route';
import type { Base64 } from '../relayTypes';

type Wish = { state: 'requested' } | { state: 'authorized'; token: string; response: Base64 };

/** Wishes of new phones to join an account by QR code, by their public key. Scenes and tests can play both phones. */
export class Linking {
    private wishes = new Map<Base64, Wish>();

    /** Registers the wish of a new phone. If it is known, returns what has become of it. */
    ask(publicKey: Base64): Wish {
        const wish = this.wishes.get(publicKey) ?? { state: 'requested' };
        this.wishes.set(publicKey, wish);
        return wish;
    }

    /** Answers as the signed-in phone of this account does. False when nobody asked under this key. */
    answer(account: Account, publicKey: Base64, response: Base64): boolean {
        const wish = this.wishes.get(publicKey);
        if (wish?.state === 'requested') {
            this.wishes.set(publicKey, { state: 'authorized', token: account.token, response });
        }
        return wish !== undefined;
    }
}

const publicKey = bytes(32);

export function linkingRoutes(linking: Linking): Route[] {
    return [
        openRoute({
            method: 'POST',
            path: '/v1/auth/account/request',
            body: z.object({ publicKey }),
            answer: ({ body }) => linking.ask(body.publicKey),
        }),
        accountRoute({
            method: 'POST',
            path: '/v1/auth/account/response',
            body: z.object({ publicKey, response: bytes(104) }),
            answer: ({ account, body }) => {
                if (!linking.answer(account, body.publicKey, body.response)) {
                    throw new Refusal(404, 'Request not found');
                }
                return { success: true };
            },
        }),
    ];
}
