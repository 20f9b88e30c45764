import { memo, useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { NativeSettingsMenu } from '@/components/kit/menu/NativeSettingsMenu';
import { Text } from '@/components/kit/Text';
import { useAgingText } from '@/hooks/useAgingText';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import type { UsageProps } from '../agentInputProps';
import { ContextGaugeIcon } from './ContextGaugeIcon';
import { type ContextStatus, getContextStatus, getPlanUsage, type PlanUsage, type UsageMenuLine } from './usageFigures';

/**
 * How full the context is, and how much of the week's limit is used. The week's figure is shown only while the
 * context's is, or if the setting always asks for both.
 */
export const ComposerUsage = memo(({ usageData, alwaysShowContextSize, sessionStatusUsageLimits }: UsageProps) => {
    const { theme } = useUnistyles();
    const showsRemaining = useSetting('usageLimitShowRemaining');
    // A usage window may be reset while nothing else changes in the composer. The figures are compared as a string, so
    // that equal ones cause no render.
    const planUsage = useAgingText(() => JSON.stringify(getPlanUsage(sessionStatusUsageLimits, showsRemaining)));
    const { weekPercent, lines }: PlanUsage = JSON.parse(planUsage);
    const contextStatus = usageData?.contextSize
        ? getContextStatus(usageData.contextSize, alwaysShowContextSize, theme, usageData.contextWindow)
        : null;
    return (
        <AgentInputUsageRow
            contextStatus={contextStatus}
            weekPercent={contextStatus || alwaysShowContextSize ? weekPercent : null}
            usageMenuOptions={lines}
        />
    );
});

interface Props {
    contextStatus: ContextStatus | null;
    weekPercent: number | null;
    usageMenuOptions: UsageMenuLine[];
}

const TOGGLE_MARGIN = { top: 12, bottom: 14, left: 10, right: 14 };

export const AgentInputUsageRow = memo(({ contextStatus, weekPercent, usageMenuOptions }: Props) => {
    const [showsDetail, setShowsDetail] = useState(false);
    if (!contextStatus && weekPercent === null) return null;
    return (
        <View testID="composer-usage" style={styles.row}>
            {weekPercent === null ? null : <WeekFigure percent={weekPercent} lines={usageMenuOptions} />}
            {contextStatus ? (
                <Pressable
                    role="button"
                    hitSlop={TOGGLE_MARGIN}
                    style={styles.toggle}
                    onPress={() => setShowsDetail(!showsDetail)}
                >
                    <Text style={[styles.figure, { color: contextStatus.color }]}>
                        {showsDetail
                            ? contextStatus.detailText
                            : t('agentInput.context.percentContext', { percent: contextStatus.percent })}
                    </Text>
                    <ContextGaugeIcon percent={contextStatus.percent} />
                </Pressable>
            ) : null}
        </View>
    );
});

function WeekFigure({ percent, lines }: { percent: number; lines: UsageMenuLine[] }) {
    const figure = t('agentInput.context.percentWeek', { percent: Math.round(percent) });
    if (lines.length === 0) return <Text style={styles.figure}>{figure}</Text>;
    const group = { key: 'usage', label: '', title: '', options: lines, onSelect: () => {} };
    return (
        <NativeSettingsMenu groups={[group]} accessibilityLabel={figure} style={styles.trigger}>
            <Text style={[styles.figure, styles.touchable]}>{figure}</Text>
        </NativeSettingsMenu>
    );
}

const styles = StyleSheet.create((theme) => ({
    row: {
        pointerEvents: 'auto',
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'flex-end',
        gap: 10,
        paddingHorizontal: 16,
        paddingTop: 6,
    },
    figure: { fontSize: 11, color: theme.colors.textSecondary },
    // On a phone, the menu only opens from a touch on its own area. The padding makes that area larger, and the
    // negative margin keeps the row as low as it was.
    touchable: { padding: 10 },
    trigger: { margin: -10 },
    toggle: { flexDirection: 'row', alignItems: 'center', minHeight: 18, gap: 5, ...touchMargin(10) },
}));
