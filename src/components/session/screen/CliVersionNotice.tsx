/*
 * Lays a small pill over the top of the session while its computer reports an outdated version
 * that is not yet acknowledged. A tap stores that version under the computer's id in the local
 * settings, the changed setting renders the notice again, and the check then hides it. Another
 * outdated version differs from the stored one and brings the pill back.
 */
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useLocalSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import type { Metadata } from '@/wire/metadata';
import { acknowledgeCliVersion, shouldWarnOfCliVersion } from './cliVersion';

interface Props {
    /**
     * Without metadata, or without a version in it, no notice appears.
     */
    metadata: Metadata | null | undefined;
    /** How much of the parent the header covers. */
    coveredTop: number;
}

/** Says that the computer's command line is too old, until the user has acknowledged that very version. */
export function CliVersionNotice({ metadata, coveredTop }: Props) {
    const [acknowledged, setAcknowledged] = useLocalSettingMutable('acknowledgedCliVersions');
    if (!shouldWarnOfCliVersion(metadata, acknowledged)) return null;
    return (
        <Pressable
            role="button"
            hitSlop={8}
            style={[styles.pill, { top: coveredTop + 8 }]}
            onPress={() => setAcknowledged(acknowledgeCliVersion(metadata, acknowledged))}
        >
            <Icon name="warning-outline" size={14} style={styles.warning} />
            <Text style={[styles.ink, styles.text]}>{t('sessionInfo.cliVersionOutdated')}</Text>
            <Icon name="close" size={14} style={styles.ink} />
        </Pressable>
    );
}

/**
 * The pill takes no room in the layout, and its `top` comes from the component. A height of 30
 * with a `hitSlop` of 8 above and below makes 46 to touch.
 */
const styles = StyleSheet.create({
    pill: {
        position: 'absolute',
        alignSelf: 'center',
        flexDirection: 'row',
        alignItems: 'center',
        gap: 6,
        minHeight: 30,
        paddingHorizontal: 14,
        borderRadius: 100,
        backgroundColor: '#FFF3CD',
        boxShadow: '0 2px 4px rgba(0, 0, 0, 0.15)',
        ...touchMargin(8),
    },
    warning: { color: '#FF9500' },
    ink: { color: '#856404' },
    text: { ...Typography.default('semiBold'), fontSize: 12 },
});
