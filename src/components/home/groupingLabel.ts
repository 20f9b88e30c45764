/*
 * Turns the grouping setting into its label; the table holds text keys, so `t` runs on each call.
 */
import type { Settings } from '@/sync/storage/settings/settings';
import { t } from '@/text/t';

const LABELS = {
    machine: 'home.groupByMachine',
    flat: 'sessionsFilter.flatList',
    project: 'sessionsFilter.groupByProject',
} as const;

export const groupingLabel = (grouping: Settings['sessionListGrouping']): string => t(LABELS[grouping]);
