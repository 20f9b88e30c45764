/*
 * Draws the form on which the user picks the relay. The server hook owns the state and the
 * actions; the components here hold none of their own and only pass edits and presses back to it.
 * Typing goes to the hook through the field, and the save button starts the check, whose progress
 * and error return as flags that lock the field and change the texts. Whether the relay is a
 * custom one decides if the reset button and the voice group exist at all.
 */
import { TextInput, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Icon } from '@/components/kit/Icon';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { SwitchItem } from '@/components/kit/list/SwitchItem';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { getDefaultServerUrl } from '@/sync/relay/serverConfig';
import { t } from '@/text/t';
import { useServerConfig } from './useServerConfig';

/** The choice of the relay that the app talks to. A change takes effect with the next sign-in. */
export function ServerConfig() {
    // Two flags drive most of the page. With isCustom false there is no reset button and no voice
    // group, and the status line names the official server. With isChecking true the field is
    // locked, the save button is disabled and renamed, and a note appears. The flag isLeaving
    // concerns the connection reset alone.
    const { url, isCustom, usesVoice, error, isChecking, isLeaving, edit, save, reset, resetConnection, switchVoice } =
        useServerConfig();
    // With taps "handled", a press on a button works at once while the keyboard is open, instead
    // of only closing the keyboard. The live region stays mounted and just its content comes and
    // goes, so an error appears inside a region that already exists.
    return (
        <KeyboardAvoidingView automaticOffset behavior="padding" style={styles.page}>
            <ItemList keyboardShouldPersistTaps="handled">
                <ItemGroup footer={t('server.selfHostFooter')}>
                    <View style={styles.card}>
                        <Text style={styles.label}>{t('server.serverUrlLabel')}</Text>
                        <UrlField url={url} isLocked={isChecking} onEdit={edit} />
                        <LiveRegion>{error ? <Text style={styles.error}>{error}</Text> : null}</LiveRegion>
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

/**
 * A controlled field: it shows the url it is given, so typed text stays only if onEdit leads to a
 * new url. While a check runs it cannot be edited, which keeps the address on screen the same as
 * when the check began. Capitals, completion and correction are off because they would alter an
 * address. The default server shows as placeholder when the url is empty.
 */
function UrlField({ url, isLocked, onEdit }: { url: string; isLocked: boolean; onEdit: (text: string) => void }) {
    const { input } = useUnistyles().theme.colors;
    return (
        <TextInput
            disableFullscreenUI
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

/**
 * The switch shows isOn and reports a change without storing it, and the subtitle follows the same
 * value, so the two cannot disagree.
 */
function VoiceGroup({ isOn, onSwitch }: { isOn: boolean; onSwitch: (isOn: boolean) => void }) {
    return (
        <ItemGroup title={t('server.services')} footer={t('server.customServerVoiceFooter')}>
            <SwitchItem
                title={t('server.useCustomServerForVoice')}
                subtitle={t(isOn ? 'server.customServerVoiceEnabled' : 'server.customServerVoiceDisabled')}
                icon={<Icon name="mic-outline" size={24} />}
                value={isOn}
                onValueChange={onSwitch}
            />
        </ItemGroup>
    );
}

/**
 * In the field's style list "locked" comes after "field" and adds just the opacity. The field has
 * a fixed height of 48, so its vertical padding is zero to leave that height to the text.
 */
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
