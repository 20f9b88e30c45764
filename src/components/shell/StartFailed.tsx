import { ScrollView } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { account } from '@/auth/account';
import { isSecretInBase64 } from '@/auth/secretKeyBackup';
import { RoundButton } from '@/components/kit/RoundButton';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { copySecretKey } from '@/hooks/copySecretKey';
import { Modal } from '@/modal/Modal';
import { reloadApp } from '@/platform/appReload';
import type { Credentials } from '@/sync/relay/credentials';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errorMessage';

interface Props {
    error: unknown;
    /** What the device still holds. */
    credentials: Credentials | null;
}

/** What shows when the app cannot start. Without a decision of the person nothing of the account is touched. */
export function StartFailed({ error, credentials }: Props) {
    const signOut = async () => {
        const isSure = await Modal.confirm('Sign out', t('settingsAccount.logoutConfirm'), {
            confirmText: 'Sign out',
            destructive: true,
        });
        if (isSure) await account.logout(credentials, () => {});
    };
    return (
        <ScrollView style={styles.page} contentContainerStyle={styles.content}>
            <Text role="heading" style={styles.title}>
                Ombrix could not start
            </Text>
            <Text selectable style={styles.reason}>
                {errorMessage(error)}
            </Text>
            <RoundButton title="Try again" action={reloadApp} />
            {/* It may be here alone, and no other screen can show it now. */}
            {credentials && isSecretInBase64(credentials.secret) ? (
                <RoundButton
                    title="Copy secret key"
                    display="inverted"
                    size="normal"
                    action={() => copySecretKey(credentials)}
                />
            ) : null}
            {credentials ? <RoundButton title="Sign out" display="inverted" size="normal" action={signOut} /> : null}
        </ScrollView>
    );
}

const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    content: {
        flexGrow: 1,
        justifyContent: 'center',
        gap: 12,
        width: '100%',
        maxWidth: 420,
        alignSelf: 'center',
        paddingHorizontal: 24,
        paddingTop: rt.insets.top + 24,
        paddingBottom: rt.insets.bottom + 24,
    },
    title: { ...Typography.default('semiBold'), fontSize: 22, textAlign: 'center', color: theme.colors.text },
    reason: {
        marginBottom: 20,
        fontSize: 15,
        lineHeight: 21,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
}));
