/*
 * Lists, adds and removes an account's push tokens at the relay. Each call hands callRelay the
 * request and a function that reads the answer. The list is checked against a schema, while both
 * changes share one reader that demands an explicit success.
 */
import { z } from 'zod';
import type { HttpAnswer } from './httpAnswer';
import { callRelay, type RelayAccount, type RelayCall } from './relayCall';

const PushProviderSchema = z.enum(['expo', 'huawei']);
export type PushProvider = z.infer<typeof PushProviderSchema>;

/**
 * A missing or null provider passes, but an entry with an unknown one fails the parse, and with it
 * the whole list.
 */
const PushTokenSchema = z.object({
    id: z.string(),
    token: z.string(),
    createdAt: z.number(),
    updatedAt: z.number(),
    provider: PushProviderSchema.nullish(),
});
export type PushToken = z.infer<typeof PushTokenSchema>;

const PushTokensResponseSchema = z.object({ tokens: z.array(PushTokenSchema) });

export function fetchPushTokens(account: RelayAccount): Promise<PushToken[]> {
    return callRelay(account, {
        path: '/v1/push-tokens',
        contentType: true,
        failure: 'Failed to fetch push tokens',
        read: async (response) => PushTokensResponseSchema.parse(await response.json()).tokens,
    });
}

export function registerPushToken(
    account: RelayAccount,
    token: string,
    provider: PushProvider = 'expo',
): Promise<void> {
    const failure = 'Failed to register push token';
    return callRelay(account, {
        method: 'POST',
        path: '/v1/push-tokens',
        body: { token, provider },
        failure,
        read: successOr(failure),
    });
}

/**
 * The options are spread first, so they cannot replace the method or path. The token is escaped as
 * one path segment: "a/b" becomes "a%2Fb".
 */
export function unregisterPushToken(
    account: RelayAccount,
    token: string,
    options: Pick<RelayCall<void>, 'server' | 'signal'> = {},
): Promise<void> {
    const failure = 'Failed to unregister push token';
    return callRelay(account, {
        ...options,
        method: 'DELETE',
        path: `/v1/push-tokens/${encodeURIComponent(token)}`,
        contentType: true,
        failure,
        read: successOr(failure),
    });
}

const successOr = (failure: string) => async (response: HttpAnswer) => {
    // A null body counts as a failure, like any success value but true.
    const answer = (await response.json()) as { success?: unknown } | null;
    if (answer?.success !== true) throw new Error(failure);
};
