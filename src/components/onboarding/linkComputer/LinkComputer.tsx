/*
 * Puts together the page for linking a first computer: a header with the server's name and a
 * settings button, the checklist in its "link" variant, and a help button that floats above the
 * checklist's end.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useCustomServerName } from '@/hooks/account/useCustomServerName';
import { t } from '@/text/t';
import { GearButton, OnboardingHeader } from '../HomeHeader';
import { GetHelpButton } from './GetHelpButton';
import { LinkComputerChecklist } from './LinkComputerChecklist';

/** The home of an account that has no computer yet. */
export function OnboardingLinkComputer() {
    const router = useRouter();
    const server = useCustomServerName('inUse');
    const openSettings = () => router.navigate('/onboarding/settings');
    return (
        <View style={styles.page}>
            <OnboardingHeader
                title={t('onboarding.linkTitle')}
                subtitle={server}
                headerRight={() => <GearButton label={t('onboarding.settingsTitle')} onPress={openSettings} />}
            />
            <LinkComputerChecklist variant="link" bottomInset={56} />
            <View style={styles.help}>
                <GetHelpButton />
            </View>
        </View>
    );
}

/**
 * The help button lies over the scrolling checklist. It starts 12 above the safe area and is at
 * least 36 high, so it takes 48 of the 56 that the checklist gets as bottomInset. A taller button
 * needs a larger inset.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    help: { position: 'absolute', right: 16, bottom: rt.insets.bottom + 12 },
}));
