/*
 * Shows a QR code that signs this device in, together with the words that explain it and a button
 * to the page for typing the key. `useQrLogin` runs the whole exchange and reports where it
 * stands; `CodeArea` turns each of those states into a picture, while this component only arranges
 * the page. The window size decides between three layouts: words with the code among them, code
 * first, or code beside the words.
 */
import { useRouter } from 'expo-router';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { QRCode } from '@/components/kit/qr/QRCode';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { type QrLogin, useQrLogin } from './useQrLogin';

/**
 * The frame adds `FRAME` on each side, 260 + 2 * 12 = 284, which is exactly the white card around
 * a finished code. Change the sizes here, so that frame, card and placeholder stay in step.
 */
const CODE_SIZE = 260;
const FRAME = 12;
/**
 * In a window lower than this, the page begins with the code, which must be seen whole. A phone on its side is that
 * low, and so is half the screen of an upright one.
 */
const COLUMN_HEIGHT = 560;
/** From this width on there is room for the words beside the code. */
const ROW_WIDTH = 560;

/** Another phone of the account scans the code, and this one is signed in. */
export function RestoreByCode() {
    const router = useRouter();
    // Called here and not in `CodeArea`, because `code` moves to another parent when the window
    // crosses `COLUMN_HEIGHT` and is then mounted anew. The login state survives that move and the
    // same code stays on show.
    const login = useQrLogin();
    const { width, height } = useLayoutDimensions();
    // A window of 800 by 360 is low and wide enough for the row. One of 400 by 420 is low too, but
    // keeps a single column with the code on top. At a height of exactly 560 the normal order
    // applies.
    const isLow = height < COLUMN_HEIGHT;
    const code = (
        <View style={styles.frame}>
            <CodeArea login={login} />
        </View>
    );
    return (
        <ScrollView
            style={styles.page}
            contentContainerStyle={[
                styles.content,
                isLow && styles.low,
                isLow && width >= ROW_WIDTH && styles.sideBySide,
            ]}
        >
            {isLow ? code : null}
            <View style={styles.words}>
                <Text style={styles.instruction}>{t('onboarding.restoreScan')}</Text>
                <Text style={styles.path}>{t('onboarding.restoreScanPath')}</Text>
                {isLow ? null : code}
                <RoundButton
                    display="inverted"
                    title={t('onboarding.restoreUseKey')}
                    style={[styles.useKey, isLow && styles.apart]}
                    onPress={() => router.navigate('/restore/manual')}
                />
            </View>
        </ScrollView>
    );
}

/**
 * There is no default branch, so a new kind in `QrLogin` needs its own case here. Black on white
 * is fixed instead of taken from the theme, which keeps the contrast for the camera in dark mode.
 */
function CodeArea({ login }: { login: QrLogin }) {
    switch (login.kind) {
        case 'showing':
            return (
                <View style={styles.code}>
                    <QRCode data={login.link} size={CODE_SIZE} foregroundColor="black" backgroundColor="white" />
                </View>
            );
        case 'failed':
            return (
                <View style={styles.placeholder}>
                    <Icon name="alert-circle-outline" size={32} style={styles.failure} />
                </View>
            );
        case 'preparing':
        case 'signingIn':
            return (
                <View style={styles.placeholder}>
                    <Spinner />
                </View>
            );
    }
}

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
    low: { paddingTop: 0, paddingBottom: rt.insets.bottom },
    sideBySide: { flexDirection: 'row', gap: 40 },
    words: { flexShrink: 1, alignItems: 'center', gap: 6 },
    instruction: {
        ...Typography.default('semiBold'),
        fontSize: 17,
        lineHeight: 24,
        textAlign: 'center',
        color: theme.colors.text,
    },
    path: { fontSize: 14, lineHeight: 20, textAlign: 'center', color: theme.colors.textSecondary },
    // As large as the code with its frame, so that nothing moves when the code appears.
    frame: {
        alignItems: 'center',
        justifyContent: 'center',
        width: CODE_SIZE + 2 * FRAME,
        height: CODE_SIZE + 2 * FRAME,
        marginVertical: 18,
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
    useKey: { alignSelf: 'center', borderWidth: 1, borderColor: theme.colors.textSecondary },
    apart: { marginTop: 18 },
}));
