import type { SessionUsage } from '@/wire/sessionEnvelope';
import type { Account } from '../relay/accountContext';
import { HOST } from './records/machineMetadata';

export type NewsKind = 'done' | 'permission' | 'question';

/** The relay can read these texts, so they say nothing about the work itself. */
const TEXTS: Record<NewsKind, string> = {
    done: 'An agent has finished',
    permission: 'An agent needs your permission',
    question: 'An agent has a question',
};
/** Dollars for a million tokens. */
const PRICE = 8;

/** Tells the connected phones. If none of them has the app in the foreground, a push notification follows. */
export function announce(account: Account, sessionId: string, kind: NewsKind): void {
    const news = { title: HOST, body: TEXTS[kind] };
    account.sendEphemeral({ type: 'session-event', sessionId, kind, ...news, timestamp: Date.now() });
    account.notifications.send({ ...news, data: { sessionId } });
}

/** Adds a turn to the account's usage report. */
export function reportUsage(account: Account, sessionId: string, model: string, usage: SessionUsage): void {
    const input = usage.input_tokens + (usage.cache_read_input_tokens ?? 0);
    const tokens = input + usage.output_tokens;
    const cost = (tokens * PRICE) / 1_000_000;
    account.usage.add({ at: Date.now(), sessionId, model, tokens, cost });
    account.sendEphemeral({
        type: 'usage',
        id: sessionId,
        key: model,
        timestamp: Date.now(),
        tokens: {
            total: tokens,
            input: usage.input_tokens,
            output: usage.output_tokens,
            cache_creation: usage.cache_creation_input_tokens ?? 0,
            cache_read: usage.cache_read_input_tokens ?? 0,
        },
        cost: { total: cost, input: cost / 2, output: cost / 2 },
    });
}
