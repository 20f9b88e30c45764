import type { AgentState } from '@/wire/agentState';

/** How much of the plan's allowance an agent's account has used. */

export type UsageLimits = NonNullable<AgentState['usageLimits']>;
export type UsageLimitWindow = UsageLimits['windows'][number];

const STATUSES = ['allowed', 'allowed_warning', 'rejected'] as const;
type UsageLimitStatus = (typeof STATUSES)[number];

export interface UsageLimitRow {
    id: string;
    label: string;
    /** A whole number from 0 to 100. */
    utilization: number | null;
    resetsAt: number | null;
    status: UsageLimitStatus;
}

const KNOWN_WINDOWS = ['five_hour', 'seven_day'];
/** A reset that is further away than this is shown by its date, because a time of day would be taken for today's. */
const CLOCK_TIME_WITHIN_MS = 22 * 60 * 60 * 1000;

const finite = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null);
const rank = ({ id }: UsageLimitWindow) => (KNOWN_WINDOWS.includes(id) ? KNOWN_WINDOWS.indexOf(id) : 2);

/** Goes by the exact share: a window that shows as 100 % may still have room. */
export function getUsageLimitStatus(window: UsageLimitWindow): UsageLimitStatus {
    const stated = STATUSES.find((status) => status === window.status);
    if (stated) return stated;
    const utilization = finite(window.utilization) ?? 0;
    if (utilization >= 100) return 'rejected';
    return utilization >= 90 ? 'allowed_warning' : 'allowed';
}

export function getUsageLimitRows(limits: UsageLimits | null | undefined): UsageLimitRow[] {
    if (!Array.isArray(limits?.windows)) return [];
    return [...limits.windows]
        .sort((first, second) => rank(first) - rank(second))
        .map((window) => {
            const utilization = finite(window.utilization);
            return {
                id: window.id,
                label: window.label ?? window.id.replaceAll('_', ' '),
                utilization: utilization === null ? null : Math.round(Math.min(100, Math.max(0, utilization))),
                resetsAt: finite(window.resetsAt),
                status: getUsageLimitStatus(window),
            };
        });
}

export function getUsageLimitDisplayPercentage(utilization: number, showRemaining: boolean): number {
    return showRemaining ? 100 - utilization : utilization;
}

export function formatUsageLimitResetTime(resetsAt: number): string {
    const date = new Date(resetsAt);
    return resetsAt - Date.now() < CLOCK_TIME_WITHIN_MS
        ? date.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })
        : date.toLocaleDateString(undefined, { month: 'short', day: 'numeric' });
}
