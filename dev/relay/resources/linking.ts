import { z } from 'zod';
import { bytes } from '../http/fields';
import { accountRoute, openRoute, Refusal, type Route } from '../http/route';
import type { Base64, RelayAccount, RelayLinking } from '../relayTypes';

type Wish = ReturnType<RelayLinking['ask']>;

/** Wishes of new phones to join an account, by their public key. */
export class Linking implements RelayLinking {
    private wishes = new Map<Base64, Wish>();

    ask(publicKey: Base64): Wish {
        const wish = this.wishes.get(publicKey) ?? { state: 'requested' };
        this.wishes.set(publicKey, wish);
        return wish;
    }

    answer(account: RelayAccount, publicKey: Base64, response: Base64): boolean {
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
