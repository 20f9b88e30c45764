import type { Theme } from '@/constants/theme';
import {
    formatUsageLimitResetTime,
    getUsageLimitDisplayPercentage,
    getUsageLimitRows,
    type UsageLimits,
} from '@/sync/sessions/usageLimits';
import { t } from '@/text/t';

export interface ContextStatus {
    /** The used share of the context window. */
    percent: number;
    detailText: string;
    color: string;
}

export interface UsageMenuLine {
    key: 'session' | 'week';
    label: string;
}

export function formatTokenCount(count: number): string {
    if (count < 1_000) return String(Math.max(0, Math.round(count)));
    if (count < 999_500) return `${Math.round(count / 1_000)}k`;
    return `${count >= 10_000_000 ? Math.round(count / 1_000_000) : Math.round(count / 100_000) / 10}M`;
}

/** Null until nine tenths of the context window are used, unless the figure is always shown. */
export function getContextStatus(
    contextSize: number,
    alwaysShow: boolean | undefined,
    { colors }: Theme,
    contextWindow: number | undefined,
): ContextStatus | null {
    if (contextWindow === undefined || !Number.isFinite(contextWindow) || contextWindow <= 0) return null;
    const used = Math.min(100, Math.max(0, (contextSize * 100) / contextWindow));
    if (!(used >= 90 || (alwaysShow && used >= 0))) return null;
    const counts = { used: formatTokenCount(contextSize), total: formatTokenCount(contextWindow) };
    return {
        percent: Math.round(used),
        detailText: t('agentInput.context.detailContext', counts),
        color: used >= 95 ? colors.warningCritical : used >= 90 ? colors.warning : colors.textSecondary,
    };
}

const PLAN_WINDOWS = [
    { id: 'five_hour', key: 'session' },
    { id: 'seven_day', key: 'week' },
] as const;

export interface PlanUsage {
    /** The percentage of the week's limit that is used, or that remains, as the setting says. */
    weekPercent: number | null;
    /** One for each of the plan's two windows that has a figure. */
    lines: UsageMenuLine[];
}

/**
 * An agent reports its limits only while it works. If a window has been reset since its last report, nothing is known
 * of that window, and it is left out.
 */
export function getPlanUsage(limits: UsageLimits | null | undefined, showRemaining: boolean): PlanUsage {
    const now = Date.now();
    const rows = getUsageLimitRows(limits).filter(({ resetsAt }) => resetsAt === null || resetsAt >= now);
    const lines: UsageMenuLine[] = [];
    let weekPercent: number | null = null;
    for (const { id, key } of PLAN_WINDOWS) {
        const row = rows.find((candidate) => candidate.id === id);
        if (!row || row.utilization === null) continue;
        const percent = getUsageLimitDisplayPercentage(row.utilization, showRemaining);
        if (key === 'week') weekPercent = percent;
        const reset =
            row.resetsAt === null
                ? ''
                : `\n${t('agentInput.usagePopup.resets', { time: formatUsageLimitResetTime(row.resetsAt) })}`;
        lines.push({ key, label: `${t(`agentInput.usagePopup.${key}`)} · ${percent}%${reset}` });
    }
    return { weekPercent, lines };
}
