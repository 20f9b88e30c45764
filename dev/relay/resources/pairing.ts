import { z } from 'zod';
import { bytes } from '../http/fields';
import { accountRoute, openRoute, Refusal, type Route } from '../http/route';
import type { Base64 } from '../relayTypes';

interface Answer {
    token: string;
    /** Encrypted for the daemon's key: the account secret or, if `supportsV2`, 0x00 and the content public key. */
    response: Base64;
}

interface Request {
    supportsV2: boolean;
    answer: Answer | undefined;
    resolve(answer: Answer): void;
    answered: Promise<Answer>;
}

/** A pairing request as its daemon sees it. */
interface PairingRequest {
    readonly answered: Promise<Answer>;
    /** Forgets the request, as after a time-out. The app then reads "not_found", and `answered` never settles. */
    expire(): void;
}

/** Requests of computers to join an account, by the public key that the app reads from `jorvi://terminal?<key>`. */
export class Pairing {
    private requests = new Map<Base64, Request>();

    /** Opens the request of a computer. `answered` resolves when a phone has answered. */
    request({ publicKey, supportsV2 }: { publicKey: Base64; supportsV2: boolean }): PairingRequest {
        const request = this.open(publicKey, supportsV2);
        return {
            answered: request.answered,
            expire: () => {
                if (this.requests.get(publicKey) === request) {
                    this.requests.delete(publicKey);
                }
            },
        };
    }

    /** Computers ask again until they have an answer, so a known key gets its earlier request. */
    open(publicKey: Base64, supportsV2: boolean): Request {
        const known = this.requests.get(publicKey);
        if (known !== undefined) {
            return known;
        }
        const { promise: answered, resolve } = withResolver<Answer>();
        const request: Request = { supportsV2, answer: undefined, resolve, answered };
        this.requests.set(publicKey, request);
        return request;
    }

    find(publicKey: Base64): Request | undefined {
        return this.requests.get(publicKey);
    }
}

function withResolver<Value>() {
    let resolve: (value: Value) => void = () => {};
    const promise = new Promise<Value>((given) => {
        resolve = given;
    });
    return { promise, resolve };
}

const publicKey = bytes(32);

export function pairingRoutes(pairing: Pairing): Route[] {
    return [
        openRoute({
            method: 'GET',
            path: '/v1/auth/request/status',
            answer: ({ query }) => {
                const asked = publicKey.safeParse(query.get('publicKey'));
                if (!asked.success) {
                    throw new Refusal(400, 'publicKey is not a key');
                }
                const request = pairing.find(asked.data);
                return request === undefined
                    ? { status: 'not_found' }
                    : {
                          status: request.answer === undefined ? 'pending' : 'authorized',
                          supportsV2: request.supportsV2,
                      };
            },
        }),
        accountRoute({
            method: 'POST',
            path: '/v1/auth/response',
            body: z.object({ publicKey, response: bytes(104, 105) }),
            answer: ({ account, body }) => {
                const request = pairing.find(body.publicKey);
                if (request === undefined) {
                    throw new Refusal(404, 'Request not found');
                }
                if (Buffer.byteLength(body.response, 'base64') !== (request.supportsV2 ? 105 : 104)) {
                    throw new Refusal(400, 'The answer has not the form that the computer asked for');
                }
                // The first answer stands: a computer belongs to one account.
                if (request.answer === undefined) {
                    request.answer = { token: account.token, response: body.response };
                    request.resolve(request.answer);
                }
                return {};
            },
        }),
        openRoute({
            method: 'POST',
            path: '/v1/auth/request',
            namesClient: false,
            body: z.object({ publicKey, supportsV2: z.boolean().optional() }),
            answer: ({ body }) => {
                const { answer } = pairing.open(body.publicKey, body.supportsV2 ?? false);
                return answer === undefined ? { state: 'requested' } : { state: 'authorized', ...answer };
            },
        }),
    ];
}
