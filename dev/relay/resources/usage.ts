/*
 * Collects usage rows and sums them by model into hourly or daily buckets for the usage route.
 * Rows are kept in milliseconds, while queries and reports count in seconds, so `report` converts
 * at both ends. It first lays out the empty buckets and then adds each matching row to its own.
 */
import { z } from 'zod';
import { id } from '../http/fields';
import { accountRoute, found, type Route } from '../http/route';

interface Row {
    /** In milliseconds. */
    at: number;
    sessionId?: string;
    model: string;
    tokens: number;
    /** In dollars. */
    cost: number;
}
type GroupBy = 'hour' | 'day';

interface Bucket {
    /** In seconds, as everywhere in usage reports. */
    timestamp: number;
    tokens: Record<string, number>;
    cost: Record<string, number>;
}

export class Usage {
    private rows: Row[] = [];

    add(...rows: Row[]): void {
        this.rows.push(...rows);
    }

    /** A bucket for every hour or day asked for, also for those without usage; no bucket if nothing was used at all. */
    report(query: { sessionId?: string; startTime?: number; endTime: number; groupBy?: GroupBy }): Bucket[] {
        const groupBy = query.groupBy ?? 'day';
        const end = query.endTime * 1000;
        // Both ends are inclusive: a row exactly at `endTime` still counts.
        const rows = this.rows.filter(
            ({ at, sessionId }) =>
                at >= (query.startTime ?? 0) * 1000 &&
                at <= end &&
                (query.sessionId === undefined || sessionId === query.sessionId),
        );
        if (rows.length === 0) {
            return [];
        }
        // Without a start time, the report begins at the oldest matching row.
        const start = query.startTime === undefined ? Math.min(...rows.map(({ at }) => at)) : query.startTime * 1000;
        const buckets = new Map<number, Bucket>();
        // From noon on the 1st to noon on the 3rd, days give three buckets, each dated at its
        // midnight. The map keeps this order for the result.
        for (let at = startOf(start, groupBy); at <= end; at = startOf(at, groupBy, 1)) {
            buckets.set(at, { timestamp: at / 1000, tokens: {}, cost: {} });
        }
        for (const { at, model, tokens, cost } of rows) {
            // A bucket is sure to exist, as matching rows lie between start and end and the keys
            // come from the same `startOf`.
            const bucket = buckets.get(startOf(at, groupBy))!;
            bucket.tokens[model] = (bucket.tokens[model] ?? 0) + tokens;
            bucket.cost[model] = (bucket.cost[model] ?? 0) + cost;
        }
        return [...buckets.values()];
    }
}

/** The beginning of the hour or day that contains `at`, or of the one that is `later` steps after it. */
function startOf(at: number, groupBy: GroupBy, later = 0): number {
    // Hours and days are those of the relay's own time zone.
    const date = new Date(at);
    if (groupBy === 'day') {
        date.setHours(0, 0, 0, 0);
        // Steps by calendar date, because a day with a clock change doesn't have 24 hours.
        date.setDate(date.getDate() + later);
        return date.getTime();
    }
    date.setMinutes(0, 0, 0);
    return date.getTime() + later * 3_600_000;
}

const seconds = z.int().nonnegative();

export const usageRoutes: Route[] = [
    accountRoute({
        method: 'POST',
        path: '/v1/usage/query',
        body: z.object({
            sessionId: id.optional(),
            startTime: seconds.optional(),
            endTime: seconds,
            groupBy: z.enum(['hour', 'day']).optional(),
        }),
        answer: ({ account, body }) => {
            // Refuses an unknown session with 404, where `report` alone would return an empty
            // list.
            if (body.sessionId !== undefined) {
                found(account.sessions.get(body.sessionId), 'Session not found');
            }
            return { usage: account.usage.report(body) };
        },
    }),
];
