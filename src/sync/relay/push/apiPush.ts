/*
 * Lists, registers and removes the push tokens that the relay holds for an account. Each function
 * describes one request and leaves the sending to callRelay. The two that change something share
 * one failure text between the call and the reading of its answer.
 */
import { z } from 'zod';
import { callRelay, type RelayAccount, type RelayCall } from '../relayCall';
import { successOr } from '../successOr';

const PushProviderSchema = z.enum(['expo', 'huawei']);
export type PushProvider = z.infer<typeof PushProviderSchema>;

/**
 * A record without a provider is still read, but one with an unknown provider does not match.
 */
const PushTokenSchema = z.object({
    id: z.string(),
    token: z.string(),
    createdAt: z.number(),
    updatedAt: z.number(),
    provider: PushProviderSchema.nullish(),
});
export type PushToken = z.infer<typeof PushTokenSchema>;

/**
 * The records stay unknown here, so that a single bad one does not make the whole list fail.
 */
const PushTokensResponseSchema = z.object({ tokens: z.array(z.unknown()) });

/** Leaves out records that cannot be read. */
export function fetchPushTokens(account: RelayAccount): Promise<PushToken[]> {
    return callRelay(account, {
        path: '/v1/push-tokens',
        contentType: true,
        failure: 'Failed to fetch push tokens',
        impatient: true,
        // A failed safeParse has no data, and flatMap drops the empty array put in its place. An
        // answer without a list of tokens still throws.
        read: async (response) =>
            PushTokensResponseSchema.parse(await response.json()).tokens.flatMap(
                (record) => PushTokenSchema.safeParse(record).data ?? [],
            ),
    });
}

export function registerPushToken(
    account: RelayAccount,
    token: string,
    provider: PushProvider = 'expo',
    options: Pick<RelayCall<void>, 'signal' | 'impatient'> = {},
): Promise<void> {
    const failure = 'Failed to register push token';
    return callRelay(account, {
        ...options,
        method: 'POST',
        path: '/v1/push-tokens',
        body: { token, provider },
        failure,
        read: successOr(failure),
    });
}

export function unregisterPushToken(
    account: RelayAccount,
    token: string,
    options: Pick<RelayCall<void>, 'server' | 'signal' | 'impatient'> = {},
): Promise<void> {
    const failure = 'Failed to unregister push token';
    // The token is encoded because a slash or question mark in it would change the path.
    return callRelay(account, {
        ...options,
        method: 'DELETE',
        path: `/v1/push-tokens/${encodeURIComponent(token)}`,
        contentType: true,
        failure,
        goneMeanwhile: () => {},
        read: successOr(failure),
    });
}
