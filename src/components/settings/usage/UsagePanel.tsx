/*
 * Shows usage as totals, a chart over time and a ranking of models, for a period that the person
 * picks. The period goes to `useUsage`, whose answer decides between a notice and the figures. The
 * metric only changes what the chart draws and loads nothing. Totals, chart and ranking come from
 * one answer, so they cover the same period.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { USAGE_PERIODS, type UsagePeriod } from '@/sync/relay/resources/apiUsage';
import { t } from '@/text/t';
import { Segments } from './Segments';
import { UsageBar } from './UsageBar';
import { UsageChart } from './UsageChart';
import { formatCostTotal, formatTokenTotal, METRIC_COLORS, topModels, type UsageMetric } from './usageFigures';
import { useUsage } from './useUsage';

/**
 * Needs an entry for every `UsagePeriod`, since the buttons look up each of `USAGE_PERIODS` here.
 */
const PERIOD_LABELS = { today: 'usage.today', '7days': 'usage.last7Days', '30days': 'usage.last30Days' } as const;
/**
 * Each name doubles as the last part of a translation key, as in `usage.tokens`.
 */
const METRICS = ['tokens', 'cost'] as const;

/** What the agents have used: those of the whole account, or that of one session. */
export function UsagePanel({ sessionId }: { sessionId?: string }) {
    const [period, setPeriod] = useState<UsagePeriod>('7days');
    // Held by the panel, not by the chart's group, so the choice survives while another period
    // loads and that group is gone.
    const [metric, setMetric] = useState<UsageMetric>('tokens');
    const usage = useUsage(period, sessionId);
    if (usage.kind !== 'loaded') {
        // The live region is already mounted while loading and gets its text only on failure,
        // because screen readers announce changes inside a region that exists.
        return (
            <PageNotice isFailure icon="alert-circle-outline" isBusy={usage.kind === 'loading'}>
                <LiveRegion>
                    {usage.kind === 'failed' ? <Text style={styles.failure}>{usage.message}</Text> : null}
                </LiveRegion>
            </PageNotice>
        );
    }
    const { entries, totals } = usage;
    // Without entries the chart goes, and its metric buttons with it, but the totals stay.
    return (
        <>
            <ItemGroup>
                <Segments
                    keys={USAGE_PERIODS}
                    labelOf={(key) => t(PERIOD_LABELS[key])}
                    chosen={period}
                    onChoose={setPeriod}
                />
            </ItemGroup>
            <ItemGroup>
                <Item
                    title={t('usage.totalTokens')}
                    detail={formatTokenTotal(totals.totalTokens)}
                    detailStyle={styles.total}
                />
                <Item
                    title={t('usage.totalCost')}
                    detail={formatCostTotal(totals.totalCost)}
                    detailStyle={styles.total}
                />
            </ItemGroup>
            {entries.length > 0 ? (
                <ItemGroup title={t('usage.usageOverTime')}>
                    <Segments
                        keys={METRICS}
                        labelOf={(key) => t(`usage.${key}`)}
                        chosen={metric}
                        onChoose={setMetric}
                    />
                    <UsageChart entries={entries} metric={metric} height={180} />
                </ItemGroup>
            ) : null}
            <ModelsGroup tokensByModel={totals.tokensByModel} />
        </>
    );
}

function ModelsGroup({ tokensByModel }: { tokensByModel: Record<string, number> }) {
    const models = topModels(tokensByModel);
    // An empty record gives no first model, and then the whole group with its title is left out.
    if (!models[0]) return null;
    // `topModels` sorts downwards, so the first count is the scale for all bars: with 400 and 100
    // tokens the second bar fills a quarter. The minimum of 1 keeps the scale above zero if every
    // count is 0.
    const largest = Math.max(models[0][1], 1);
    return (
        <ItemGroup title={t('usage.byModel')} containerStyle={styles.models}>
            {models.map(([model, tokens]) => (
                <UsageBar key={model} label={model} value={tokens} maxValue={largest} color={METRIC_COLORS.tokens} />
            ))}
        </ItemGroup>
    );
}

const styles = StyleSheet.create(({ colors }) => ({
    failure: { fontSize: 16, textAlign: 'center', color: colors.status.error },
    total: { ...Typography.default('semiBold'), fontSize: 20, color: colors.text },
    models: { gap: 16, padding: 16 },
}));
