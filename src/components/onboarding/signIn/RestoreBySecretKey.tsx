/*
 * Takes the account secret as text and hands it to `restoreAccount`, which calls back for the two
 * steps that need this screen: the question about an empty account and the login itself. Both
 * callbacks, and the handling of the outcome, first wait on `whenShown`. A restored account leads
 * back to the home screen, a declined one leaves the person on the page with the text intact, and
 * any other outcome becomes an error message.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView, TextInput, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { useAuth } from '@/auth/AuthContext';
import { restoreAccount } from '@/auth/restoreAccount';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { layout } from '@/components/kit/dimensions/layout';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { t } from '@/text/t';

/**
 * Keyed by the outcomes of `restoreAccount` that need a message. `restored` and `declined` are
 * handled before the lookup in `submit`, so a new outcome must either get an entry here or be
 * handled there as well.
 */
const FAILURES = {
    invalidKey: 'connect.invalidSecretKey',
    unreachable: 'modals.serverUnreachable',
    notSignedIn: 'errors.authenticationFailed',
} as const;

/**
 * Resolves to true only when the person chooses to continue; the cancel button offers to type the
 * key again.
 */
const confirmEmpty = () =>
    Modal.confirm(t('onboarding.secretKeyTitle'), t('connect.emptyAccount'), {
        cancelText: t('connect.typeAgain'),
        confirmText: t('common.continue'),
    });

/** Signs in with the account secret itself, pasted or typed from paper. */
export function RestoreBySecretKey() {
    const { login } = useAuth();
    const router = useRouter();
    const whenShown = useWhenShown();
    const { input } = useUnistyles().theme.colors;
    const [typed, setTyped] = useState('');

    // Spaces and line breaks around the key are dropped first, so a field with nothing but blanks
    // gets the hint to enter a key and `restoreAccount` is not called.
    const submit = async () => {
        const text = typed.trim();
        if (!text) return tellFailure(t('connect.enterSecretKey'));
        // Each step waits until this screen is in front again: a person who has left it may be signing in another way.
        const outcome = await restoreAccount(text, {
            // The inner `confirmEmpty` is the function at the top of the module, not this
            // property, so the call does not recurse.
            confirmEmpty: () => whenShown().then(confirmEmpty),
            // The login is started inside `then`, not before it, so this device is not signed in
            // while another screen is in front.
            login: (token, secret) => whenShown().then(() => login(token, secret)),
        });
        // The person may also have left after the last callback. Without this wait, `dismissTo` or
        // the error message would interrupt whatever screen is open by then.
        await whenShown();
        if (outcome === 'restored') router.dismissTo('/');
        else if (outcome !== 'declined') tellFailure(t(FAILURES[outcome]));
    };
    return (
        <KeyboardAvoidingView automaticOffset behavior="padding" style={styles.page}>
            <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
                <View style={styles.column}>
                    <Text style={styles.instruction}>{t('onboarding.secretKeyBody')}</Text>
                    <TextInput
                        disableFullscreenUI
                        aria-label={t('onboarding.secretKeyTitle')}
                        value={typed}
                        placeholder="XXXXX-XXXXX-XXXXX..."
                        placeholderTextColor={input.placeholder}
                        multiline
                        numberOfLines={4}
                        autoFocus
                        autoCapitalize="characters"
                        autoComplete="off"
                        autoCorrect={false}
                        spellCheck={false}
                        style={styles.field}
                        onChangeText={setTyped}
                    />
                    <RoundButton title={t('onboarding.restoreButton')} action={submit} />
                </View>
            </ScrollView>
        </KeyboardAvoidingView>
    );
}

const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    content: { alignItems: 'center', padding: 24, paddingBottom: rt.insets.bottom + 24 },
    column: { gap: 20, width: '100%', maxWidth: layout.maxWidth },
    instruction: { fontSize: 15, lineHeight: 22, color: theme.colors.textSecondary },
    field: {
        ...Typography.mono(),
        minHeight: 120,
        padding: 16,
        borderWidth: 1,
        borderRadius: 14,
        borderColor: theme.colors.divider,
        fontSize: 15,
        lineHeight: 22,
        textAlignVertical: 'top',
        color: theme.colors.text,
        backgroundColor: theme.colors.surface,
    },
}));
