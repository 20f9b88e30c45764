/*
 * Draws a centred, wrapping row of small entries, one for each indicator that
 * `getKezActivityIndicators` derives from the session's metadata. `KINDS` turns the key of an
 * indicator into its icon and noun.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { getKezActivityIndicators } from '@/sync/agents/kezStatus';
import type { Metadata } from '@/wire/metadata';
import { barStyles } from './barStyles';

/**
 * The render looks up `KINDS[key]` without a check, so a new indicator key needs its entry here.
 * An indicator `subagents` with a count of 2 and 3 queued reads "2 +3 queued agents", and "2
 * agents" when nothing is queued.
 */
const KINDS = {
    subagents: { icon: 'people-outline', noun: 'agents' },
    workflows: { icon: 'git-network-outline', noun: 'workflows' },
    processes: { icon: 'terminal-outline', noun: 'processes' },
    tasks: { icon: 'checkbox-outline', noun: 'tasks' },
} as const;

/** What a Kez session has going on in the background. */
export const KezActivityBar = memo(({ metadata }: { metadata: Metadata | null }) => {
    const indicators = getKezActivityIndicators(metadata);
    // Without this return the empty bar would still take up the height of its vertical padding.
    if (indicators.length === 0) return null;
    return (
        <View style={styles.bar}>
            {indicators.map(({ key, count, queued }) => (
                <View key={key} style={styles.entry}>
                    <Icon name={KINDS[key].icon} size={12} style={barStyles.quiet} />
                    <Text
                        style={[barStyles.quiet, styles.text]}
                    >{`${count}${queued ? ` +${queued} queued` : ''} ${KINDS[key].noun}`}</Text>
                </View>
            ))}
        </View>
    );
});

const styles = StyleSheet.create({
    bar: {
        flexDirection: 'row',
        flexWrap: 'wrap',
        alignSelf: 'center',
        columnGap: 12,
        width: '100%',
        maxWidth: layout.maxWidth,
        paddingHorizontal: 24,
        paddingVertical: 4,
    },
    entry: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    text: { fontSize: 11 },
});
