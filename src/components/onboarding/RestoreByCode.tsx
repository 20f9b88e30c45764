/*
 * Signs this device in by showing a QR code that another device scans, with entry of the key by
 * hand as the other way. One hook runs the login and reports its stage; the screen passes that
 * stage to the code area, which draws a code, a spinner or a failure sign. The surroundings stay
 * the same at every stage.
 */
import { useRouter } from 'expo-router';
import { ActivityIndicator, ScrollView, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { QRCode } from '@/components/kit/qr/QRCode';
import { RoundButton } from '@/components/kit/RoundButton';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { type QrLogin, useQrLogin } from '@/hooks/useQrLogin';
import { t } from '@/text/t';

const CODE_SIZE = 260;
/**
 * Counted on both sides, so the reserved square measures 260 + 2 * 12 = 284.
 */
const FRAME = 12;

/** Another phone of the account scans the code, and this one is signed in. */
export function RestoreByCode() {
    const router = useRouter();
    // Called here and not in the code area, so the screen holds a single login and the area only
    // draws it.
    const login = useQrLogin();
    return (
        <ScrollView style={styles.page} contentContainerStyle={styles.content}>
            <Text style={styles.instruction}>{t('onboarding.restoreScan')}</Text>
            <Text style={styles.path}>{t('onboarding.restoreScanPath')}</Text>
            <View style={styles.frame}>
                <CodeArea login={login} />
            </View>
            <RoundButton
                display="inverted"
                title={t('onboarding.restoreUseKey')}
                style={styles.useKey}
                onPress={() => router.push('/restore/manual')}
            />
        </ScrollView>
    );
}

/**
 * The switch has no default: it relies on covering each kind of `QrLogin`, so a kind added there
 * needs a case here.
 */
function CodeArea({ login }: { login: QrLogin }) {
    const { textSecondary } = useUnistyles().theme.colors;
    switch (login.kind) {
        // Black on white whatever the theme, because scanners need the contrast. The white padding
        // around the code also serves as its quiet margin in a dark theme.
        case 'showing':
            return (
                <View style={styles.code}>
                    <QRCode data={login.link} size={CODE_SIZE} foregroundColor="black" backgroundColor="white" />
                </View>
            );
        case 'failed':
            return (
                <View style={styles.placeholder}>
                    <Icon name="cloud-offline-outline" size={32} style={styles.failure} />
                </View>
            );
        // Before the code exists and after it has been scanned there is nothing to scan, so both
        // stages show the same spinner.
        case 'preparing':
        case 'signingIn':
            return (
                <View style={styles.placeholder}>
                    <ActivityIndicator size="small" color={textSecondary} />
                </View>
            );
    }
}

/**
 * The code with its padding fills the frame of 284 exactly, while the placeholder of 260 is
 * centred in it. Changing the padding apart from `FRAME` would make the page jump when the code
 * arrives.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    content: {
        flexGrow: 1,
        alignItems: 'center',
        justifyContent: 'center',
        paddingHorizontal: 24,
        paddingTop: 24,
        paddingBottom: rt.insets.bottom + 24,
    },
    instruction: {
        ...Typography.default('semiBold'),
        fontSize: 17,
        lineHeight: 24,
        textAlign: 'center',
        color: theme.colors.text,
    },
    path: { marginTop: 6, fontSize: 14, lineHeight: 20, textAlign: 'center', color: theme.colors.textSecondary },
    // The place of the code with its frame, so that nothing moves when it comes.
    frame: {
        alignItems: 'center',
        justifyContent: 'center',
        width: CODE_SIZE + 2 * FRAME,
        height: CODE_SIZE + 2 * FRAME,
        marginVertical: 28,
    },
    code: { padding: FRAME, borderRadius: 20, backgroundColor: 'white' },
    placeholder: {
        alignItems: 'center',
        justifyContent: 'center',
        width: CODE_SIZE,
        height: CODE_SIZE,
        borderRadius: 20,
        backgroundColor: theme.colors.surfaceHighest,
    },
    failure: { color: theme.colors.textSecondary },
    useKey: { alignSelf: 'center' },
}));
