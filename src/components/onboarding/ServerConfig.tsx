import { useState } from 'react';
import { TextInput, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { useAuth } from '@/auth/AuthContext';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Switch } from '@/components/kit/buttons/Switch';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { checkServer } from '@/sync/relay/checkServer';
import {
    getChosenServerUrl,
    getDefaultServerUrl,
    isUsingCustomServer,
    setLogServerUrl,
    setServerUrl,
    setUseCustomServerForVoice,
    shouldUseCustomServerForVoice,
    validateServerUrl,
} from '@/sync/relay/serverConfig';
import { t } from '@/text/t';
import { useAskBeforeLogout } from './useAskBeforeLogout';

/** What a server that is not taken is told as. */
const REFUSALS = {
    refused: 'server.serverReturnedError',
    notOmbrix: 'server.notValidJorviServer',
    unreachable: 'server.failedToConnectToServer',
} as const;

/** Which relay the app talks to. A change holds for those who sign in after it. */
export function ServerConfig() {
    const { logout } = useAuth();
    const askBeforeLogout = useAskBeforeLogout();
    const [url, setUrl] = useState(getChosenServerUrl);
    const [isCustom, setCustom] = useState(isUsingCustomServer);
    const [usesVoice, setUsesVoice] = useState(shouldUseCustomServerForVoice);
    const whenShown = useWhenShown();
    const [error, setError] = useState('');
    const [isChecking, setChecking] = useState(false);

    const choose = (chosen: string | null) => {
        setServerUrl(chosen);
        setUrl(getChosenServerUrl());
        setCustom(isUsingCustomServer());
        setUsesVoice(shouldUseCustomServerForVoice());
    };
    const check = async () => {
        setError('');
        setChecking(true);
        const result = await checkServer(url);
        setChecking(false);
        if (result !== 'valid') setError(t(REFUSALS[result]));
        return result === 'valid';
    };
    const save = async () => {
        if (!url.trim()) return tellFailure(t('server.enterServerUrl'));
        const form = validateServerUrl(url);
        if (!form.valid) return setError(form.error ?? t('errors.invalidFormat'));
        if (!(await check())) return;
        await whenShown();
        const isSure = await Modal.confirm(t('server.changeServer'), t('server.continueWithServer'), {
            confirmText: t('common.continue'),
            destructive: true,
        });
        if (isSure) choose(url);
    };
    const reset = async () => {
        const isSure = await Modal.confirm(t('server.resetToDefault'), t('server.resetServerDefault'), {
            confirmText: t('common.reset'),
            destructive: true,
        });
        if (isSure) choose(null);
    };
    const [isLeaving, leave] = useJorviAction(async () => {
        choose(null);
        setLogServerUrl(null);
        await logout();
    });
    const resetConnection = () =>
        askBeforeLogout(
            {
                title: t('server.resetConnectionConfirmTitle'),
                body: t('server.resetConnectionConfirmBody'),
                confirmText: t('server.resetConnection'),
            },
            leave,
        );
    const edit = (text: string) => {
        setUrl(text);
        setError('');
    };
    const switchVoice = (isOn: boolean) => {
        setUseCustomServerForVoice(isOn);
        setUsesVoice(isOn);
    };

    return (
        <KeyboardAvoidingView automaticOffset behavior="padding" style={styles.page}>
            <ItemList keyboardShouldPersistTaps="handled">
                <ItemGroup footer={t('server.selfHostFooter')}>
                    <View style={styles.card}>
                        <Text style={styles.label}>{t('server.serverUrlLabel')}</Text>
                        <UrlField url={url} isLocked={isChecking} onEdit={edit} />
                        {error ? (
                            <Text role="alert" style={styles.error}>
                                {error}
                            </Text>
                        ) : null}
                        {isChecking ? <Text style={styles.note}>{t('server.validatingServer')}</Text> : null}
                        <View style={styles.buttons}>
                            <RoundButton
                                title={t(isChecking ? 'server.validating' : 'common.save')}
                                disabled={isChecking}
                                action={save}
                            />
                            {isCustom ? (
                                <RoundButton display="inverted" title={t('server.resetToDefault')} onPress={reset} />
                            ) : null}
                            <RoundButton
                                display="inverted"
                                title={t('server.resetConnection')}
                                loading={isLeaving}
                                onPress={resetConnection}
                            />
                        </View>
                        <Text style={[styles.note, styles.status]}>
                            {t(isCustom ? 'server.currentlyUsingCustomServer' : 'server.usingOfficialServer')}
                        </Text>
                    </View>
                </ItemGroup>
                {isCustom ? <VoiceGroup isOn={usesVoice} onSwitch={switchVoice} /> : null}
            </ItemList>
        </KeyboardAvoidingView>
    );
}

function UrlField({ url, isLocked, onEdit }: { url: string; isLocked: boolean; onEdit: (text: string) => void }) {
    const { input } = useUnistyles().theme.colors;
    return (
        <TextInput
            aria-label={t('server.serverUrlLabel')}
            value={url}
            placeholder={getDefaultServerUrl()}
            placeholderTextColor={input.placeholder}
            editable={!isLocked}
            autoCapitalize="none"
            autoComplete="off"
            autoCorrect={false}
            keyboardType="url"
            style={[styles.field, isLocked && styles.locked]}
            onChangeText={onEdit}
        />
    );
}

function VoiceGroup({ isOn, onSwitch }: { isOn: boolean; onSwitch: (isOn: boolean) => void }) {
    const title = t('server.useCustomServerForVoice');
    return (
        <ItemGroup title={t('server.services')} footer={t('server.customServerVoiceFooter')}>
            <Item
                title={title}
                subtitle={t(isOn ? 'server.customServerVoiceEnabled' : 'server.customServerVoiceDisabled')}
                icon={<Icon name="mic-outline" size={24} />}
                showChevron={false}
                rightElement={<Switch aria-label={title} value={isOn} onValueChange={onSwitch} />}
            />
        </ItemGroup>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    card: { padding: 16 },
    label: {
        ...Typography.default('semiBold'),
        marginBottom: 8,
        fontSize: 12,
        lineHeight: 16,
        letterSpacing: 0.5,
        textTransform: 'uppercase',
        color: theme.colors.textSecondary,
    },
    field: {
        ...Typography.mono(),
        height: 48,
        paddingVertical: 0,
        paddingHorizontal: 14,
        borderWidth: 1,
        borderRadius: 10,
        borderColor: theme.colors.divider,
        fontSize: 14,
        color: theme.colors.input.text,
        backgroundColor: theme.colors.input.background,
    },
    locked: { opacity: 0.6 },
    error: { marginTop: 8, fontSize: 14, lineHeight: 20, color: theme.colors.textDestructive },
    note: { marginTop: 8, fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    status: { textAlign: 'center' },
    buttons: { marginTop: 16 },
}));
