/*
 * Asks the relay for an account's token and cost figures over a period and adds them up. The
 * answer is only loosely checked: odd entries are dropped and odd fields replaced, but single
 * figures stay unchecked until they are summed. Whoever sums them therefore has to go through the
 * filter for finite numbers, as both summing functions here do.
 */
import { fieldsOf, isFields } from '@/utils/values/fields';
import { callRelay, type RelayAccount } from '../relayCall';

/** Times are whole seconds since the epoch. */
interface UsageQuery {
    sessionId?: string;
    startTime?: number;
    endTime: number;
    groupBy?: 'hour' | 'day';
}

/** The usage of an hour or a day. The figures are given by model, and some of them may not be numbers. */
export interface UsageEntry {
    timestamp: number;
    tokens: Record<string, unknown>;
    /** In dollars. */
    cost: Record<string, unknown>;
}

export interface UsageTotals {
    totalTokens: number;
    totalCost: number;
    tokensByModel: Record<string, number>;
}

export const USAGE_PERIODS = ['today', '7days', '30days'] as const;
export type UsagePeriod = (typeof USAGE_PERIODS)[number];

const DAY_SECONDS = 86_400;

export function queryUsage(account: RelayAccount, query: UsageQuery): Promise<{ usage: UsageEntry[] }> {
    return callRelay(account, {
        method: 'POST',
        path: '/v1/usage/query',
        body: query,
        failure: 'Failed to query usage',
        refusals: query.sessionId ? { 404: 'Session not found' } : undefined,
        impatient: true,
        read: async (response) => ({ usage: readEntries(fieldsOf(await response.json()).usage) }),
    });
}

/**
 * An entry without a numeric time is kept with `NaN`, so its figures still count in the totals.
 */
function readEntries(usage: unknown): UsageEntry[] {
    return (Array.isArray(usage) ? usage : []).filter(isFields).map(({ timestamp, tokens, cost }) => ({
        timestamp: typeof timestamp === 'number' ? timestamp : Number.NaN,
        tokens: fieldsOf(tokens),
        cost: fieldsOf(cost),
    }));
}

export function getUsageForPeriod(account: RelayAccount, period: UsagePeriod, sessionId?: string) {
    const now = Date.now();
    const endTime = Math.floor(now / 1000);
    // Today begins at midnight in the device's time zone. The other periods roll back from this
    // second, so `7days` starts 604,800 seconds before `endTime` and not at a midnight.
    const startTime = {
        today: Math.floor(new Date(now).setHours(0, 0, 0, 0) / 1000),
        '7days': endTime - 7 * DAY_SECONDS,
        '30days': endTime - 30 * DAY_SECONDS,
    }[period];
    return queryUsage(account, { sessionId, startTime, endTime, groupBy: period === 'today' ? 'hour' : 'day' });
}

/**
 * `Number.isFinite` converts nothing, so the string "5" is refused just like `NaN` and infinity.
 */
const isFigure = (value: unknown): value is number => Number.isFinite(value);

export function sumOfModels(figures: Record<string, unknown>): number {
    return Object.values(figures)
        .filter(isFigure)
        .reduce((sum, figure) => sum + figure, 0);
}

/**
 * Tokens of 10 and 5 for one model in two entries give 15 both in total and for that model. No
 * entries give zeros and an empty object.
 */
export function calculateTotals(entries: readonly UsageEntry[]): UsageTotals {
    // A map, because a model's name could match a property that plain objects inherit.
    const byModel = new Map<string, number>();
    let totalTokens = 0;
    let totalCost = 0;
    for (const { tokens, cost } of entries) {
        for (const [model, count] of Object.entries(tokens)) {
            if (!isFigure(count)) continue;
            totalTokens += count;
            byModel.set(model, (byModel.get(model) ?? 0) + count);
        }
        totalCost += sumOfModels(cost);
    }
    return { totalTokens, totalCost, tokensByModel: Object.fromEntries(byModel) };
}
