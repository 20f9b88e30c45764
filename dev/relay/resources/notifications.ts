/*
 * Keeps the push tokens of an account and records notifications instead of delivering them
 * anywhere itself. Sending checks whether the app is in front, then logs the notification with the
 * tokens registered at that moment. The routes let the app list, register and unregister its
 * tokens, which decides who later sends are addressed to.
 */
import { z } from 'zod';
import type { AccountContext } from '../accountContext';
import { accountRoute, type Route } from '../http/route';
import type { PushNotification } from '../relayTypes';

interface PushToken {
    id: string;
    token: string;
    provider: 'expo' | 'huawei';
    createdAt: number;
    updatedAt: number;
}

type Sent = PushNotification & { tokens: string[]; at: number };

export class Notifications {
    /**
     * Keyed by the token itself, so a token cannot be registered twice.
     */
    private tokens = new Map<string, PushToken>();
    private log: Sent[] = [];

    constructor(
        private context: AccountContext,
        private appIsInFront: () => boolean,
    ) {}

    /** Sends to every registered push token, unless the app is in the foreground somewhere. Returns those tokens. */
    send(notification: PushNotification): string[] {
        // A suppressed notification is not logged either, so `sent` shows only those that had at
        // least one token.
        if (this.appIsInFront() || this.tokens.size === 0) {
            return [];
        }
        // The keys are copied, so registering or unregistering later does not alter what the log
        // says.
        const sent = { ...notification, tokens: [...this.tokens.keys()], at: this.context.now() };
        this.log.push(sent);
        return sent.tokens;
    }

    /** What was sent, the oldest first. */
    sent(): readonly Sent[] {
        return this.log;
    }

    register(token: string, provider: PushToken['provider']): void {
        const now = this.context.now();
        // Registering a known token again keeps its id and creation time, and renews the provider
        // and `updatedAt`.
        const known = this.tokens.get(token);
        this.tokens.set(token, {
            id: known?.id ?? this.context.newId(),
            token,
            provider,
            createdAt: known?.createdAt ?? now,
            updatedAt: now,
        });
    }

    unregister(token: string): void {
        // An unknown token is ignored, so the route reports success for it as well.
        this.tokens.delete(token);
    }

    registered(): PushToken[] {
        return [...this.tokens.values()];
    }
}

const path = '/v1/push-tokens';

export const pushTokenRoutes: Route[] = [
    accountRoute({ method: 'GET', path, answer: ({ account }) => ({ tokens: account.notifications.registered() }) }),
    accountRoute({
        method: 'POST',
        path,
        body: z.object({ token: z.string().min(1), provider: z.enum(['expo', 'huawei']) }),
        answer: ({ account, body }) => {
            account.notifications.register(body.token, body.provider);
            return { success: true };
        },
    }),
    accountRoute({
        method: 'DELETE',
        path: `${path}/{token}`,
        answer: ({ account, params }) => {
            account.notifications.unregister(params.token!);
            return { success: true };
        },
    }),
];
