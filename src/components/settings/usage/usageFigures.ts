import { sumOfModels, type UsageEntry } from '@/sync/relay/resources/apiUsage';

export type UsageMetric = 'tokens' | 'cost';

export const METRIC_COLORS: Record<UsageMetric, string> = { tokens: '#007AFF', cost: '#FF9500' };

const MOST_COLUMNS = 30;
const MOST_MODELS = 5;
const LOWEST_BAR = 2;
/** A bar up to this height goes without its figure. */
const LOW_BAR = 20;

export function formatTokenTotal(tokens: number): string {
    if (tokens >= 1_000_000) return `${(tokens / 1_000_000).toFixed(2)}M`;
    return tokens >= 1_000 ? `${(tokens / 1_000).toFixed(1)}K` : Math.round(tokens).toLocaleString();
}

export const formatCostTotal = (cost: number): string => `$${cost.toFixed(4)}`;

export function formatChartValue(value: number, metric: UsageMetric): string {
    if (metric === 'cost') return `$${value.toFixed(2)}`;
    if (value >= 1_000_000) return `${(value / 1_000_000).toFixed(1)}M`;
    return value >= 1_000 ? `${(value / 1_000).toFixed(1)}K` : value.toFixed(0);
}

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** US English in every language: the hour for a time of today, else the day. */
export function formatChartTime(seconds: number, now: Date): string {
    const date = new Date(seconds * 1000);
    if (Number.isNaN(date.getTime())) return '';
    if (date.toDateString() !== now.toDateString()) return `${MONTHS[date.getMonth()]} ${date.getDate()}`;
    const hour = date.getHours();
    return `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`;
}

interface ChartColumn {
    /** The entry's index in the relay's answer, which serves as a key: several entries may have the same time. */
    place: number;
    time: string;
    value: string;
    showsValue: boolean;
    barHeight: number;
}

/** Makes columns of the newest entries. Their heights are relative to the largest of all entries. */
export function chartColumns(
    entries: readonly UsageEntry[],
    metric: UsageMetric,
    height: number,
    now = new Date(),
): ChartColumn[] {
    const sums = entries.map((entry, place) => ({ place, at: entry.timestamp, sum: sumOfModels(entry[metric]) }));
    const scale = sums.reduce((largest, { sum }) => Math.max(largest, sum), 1);
    return sums.slice(-MOST_COLUMNS).map(({ place, at, sum }) => {
        // The sum of an entry may be infinite. Infinity divided by infinity is not a number, and gives no bar.
        const barHeight = (sum / scale || 0) * height;
        return {
            place,
            time: formatChartTime(at, now),
            value: formatChartValue(sum, metric),
            showsValue: barHeight > LOW_BAR,
            barHeight: Math.max(barHeight, LOWEST_BAR),
        };
    });
}

/** The largest first; equal ones as they came. */
export function topModels(tokensByModel: Record<string, number>): [model: string, tokens: number][] {
    return Object.entries(tokensByModel)
        .sort(([, one], [, other]) => other - one)
        .slice(0, MOST_MODELS);
}
