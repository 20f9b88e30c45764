/*
 * Lays out the signed-out home: a header, the wordmark, and an invitation with one button that
 * creates an account and another that opens the restore page. Creating is left to
 * `useCreateAccount`, whose busy flag feeds both buttons. Orientation and device type are looked
 * at separately: landscape puts wordmark and invitation side by side, while a tablet only gets
 * another background.
 */
import { useRouter } from 'expo-router';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { useIsLandscape, useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { trackAccountRestored } from '@/sync/track';
import { t } from '@/text/t';
import { HomeHeaderNotAuth } from '../HomeHeader';
import { useCreateAccount } from './useCreateAccount';

/** The home of somebody who is not signed in: one tap makes an account. */
export function Welcome() {
    const router = useRouter();
    const isLandscape = useIsLandscape();
    const isTablet = useIsTablet();
    // While an account is being made, the first button shows its progress and the restore button
    // is disabled, so the person cannot set out to restore an account while a new one is about to
    // sign in.
    const [isCreating, createAccount] = useCreateAccount();
    const restore = () => {
        trackAccountRestored();
        router.navigate('/restore');
    };
    // Conditions such as `isLandscape && styles.column` give false in portrait, which React Native
    // ignores in a style. The wordmark and the invitation then take their natural height and are
    // centred together as one stack.
    return (
        <View style={[styles.page, isTablet ? styles.tablet : styles.phone]}>
            <HomeHeaderNotAuth />
            <ScrollView contentContainerStyle={[styles.content, isLandscape ? styles.columns : styles.oneColumn]}>
                <View style={isLandscape && styles.column}>
                    <Text role="heading" numberOfLines={1} adjustsFontSizeToFit style={styles.wordmark}>
                        Ombrix
                    </Text>
                </View>
                <View style={[styles.invitation, isLandscape && styles.column]}>
                    <Text style={styles.headline}>{t('onboarding.headline')}</Text>
                    <Text style={styles.tagline}>{t('onboarding.tagline')}</Text>
                    <RoundButton
                        title={t('onboarding.connectMyComputer')}
                        loading={isCreating}
                        style={styles.create}
                        onPress={createAccount}
                    />
                    <TextButton title={t('onboarding.restoreExisting')} disabled={isCreating} onPress={restore} />
                </View>
            </ScrollView>
        </View>
    );
}

/**
 * `columns` and `oneColumn` each bring their own padding, so exactly one of them must be applied.
 * At its full width of 800, the row has 800 - 2 * 24 = 752 left for its two columns, of which the
 * invitation takes at most 360. The bottom padding adds the safe-area inset, which keeps the last
 * button clear of the system bar.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1 },
    // The header's own colour, so that the page is one sheet.
    phone: { backgroundColor: theme.colors.header.background },
    tablet: { backgroundColor: theme.colors.groupped.background },
    content: { flexGrow: 1, alignSelf: 'center', alignItems: 'center', justifyContent: 'center', width: '100%' },
    oneColumn: { paddingHorizontal: 32, paddingBottom: rt.insets.bottom + 64 },
    columns: { flexDirection: 'row', maxWidth: 800, paddingHorizontal: 24, paddingBottom: rt.insets.bottom + 24 },
    column: { flex: 1 },
    wordmark: { ...Typography.logo(), fontSize: 64, lineHeight: 76, textAlign: 'center', color: theme.colors.text },
    invitation: { alignItems: 'center', maxWidth: 360 },
    headline: {
        ...Typography.default('semiBold'),
        marginTop: 16,
        fontSize: 22,
        lineHeight: 30,
        textAlign: 'center',
        color: theme.colors.text,
    },
    tagline: {
        marginTop: 12,
        fontSize: 15,
        lineHeight: 22,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
    create: { marginTop: 40, marginBottom: 8 },
}));
