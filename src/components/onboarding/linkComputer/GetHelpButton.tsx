/*
 * Draws a small button that offers ways to get help. A press opens an alert with one choice for
 * each help link and a cancel button, and a choice opens its address outside the app. If that
 * fails, the user is told.
 */
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { build } from '@/constants/build';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { openExternalUrl } from '@/platform/system/externalUrl';
import { t } from '@/text/t';

/**
 * The labels are translation keys, not texts. They are translated when the alert opens, so they
 * follow the language in use at that time.
 */
const HELP_LINKS = [
    { label: 'onboarding.helpDiscord', url: build.helpUrls.discord },
    { label: 'onboarding.helpZorvel', url: build.helpUrls.zorvel },
    { label: 'onboarding.helpQuandry', url: build.helpUrls.quandry },
    { label: 'onboarding.helpIssues', url: build.issuesUrl },
] as const;

/**
 * A failed opening ends here in a message, which is why the alert's buttons can drop the promise.
 */
const open = (url: string) => openExternalUrl(url).catch(() => tellFailure(t('errors.operationFailed')));

function offerHelp(): void {
    Modal.alert(t('onboarding.getHelp'), t('onboarding.helpMessage'), [
        ...HELP_LINKS.map(({ label, url }) => ({ text: t(label), onPress: () => void open(url) })),
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}

/**
 * The button is at least 36 high, and the hit slop of 8 on each side makes that 52 for a finger.
 */
export function GetHelpButton() {
    return (
        <Pressable
            role="button"
            aria-label={t('onboarding.getHelp')}
            hitSlop={8}
            style={({ pressed }) => [styles.button, pressed && styles.pressed]}
            onPress={offerHelp}
        >
            <Icon name="help-circle-outline" size={18} style={styles.text} />
            <Text style={[styles.text, styles.title]}>{t('onboarding.getHelp')}</Text>
        </Pressable>
    );
}

/**
 * The radius of 18 is half of the minimum height of 36, which gives fully round ends.
 */
const styles = StyleSheet.create((theme) => ({
    button: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 6,
        minHeight: 36,
        paddingHorizontal: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderRadius: 18,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
    },
    pressed: { opacity: 0.5 },
    text: { color: theme.colors.textSecondary },
    title: { fontSize: 14, lineHeight: 20 },
}));
