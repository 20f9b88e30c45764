/*
 * Lets the user reveal the account's secret key and copy it as a backup. The first row toggles
 * whether the key is shown, and the key's own block is mounted only during that time. Leaving the
 * screen hides it again. Copying works from the credentials and not from the text on the screen,
 * which is formatted for reading.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useAuth } from '@/auth/AuthContext';
import { formatSecretKeyForBackup } from '@/auth/secretKeyBackup';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { copySecretKey } from '@/hooks/account/copySecretKey';
import { COPIED_MS, useBriefly } from '@/hooks/useBriefly';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';

export function BackupGroups() {
    // Kept in this component alone, so the key is hidden whenever the page is mounted anew.
    const [isShown, setShown] = useState(false);
    // This screen stays mounted below one that a notification opens. The key is hidden then, so that it does not lie
    // open when somebody comes back.
    useFocusEffect(useCallback(() => () => setShown(false), []));
    const handleShowSecret = () => setShown(!isShown);
    // SecretKey is unmounted when hidden, not just made invisible. The key is then out of the
    // rendered tree, and the next showing starts with a fresh copy mark and a fresh useDecision.
    return (
        <>
            <ItemGroup title={t('settingsAccount.backup')} footer={t('settingsAccount.backupDescription')}>
                <Item
                    title={t('settingsAccount.secretKey')}
                    subtitle={isShown ? t('settingsAccount.tapToHide') : t('settingsAccount.tapToReveal')}
                    icon={<RowIcon name={isShown ? 'eye-off-outline' : 'eye-outline'} />}
                    expanded={isShown}
                    showChevron={false}
                    onPress={handleShowSecret}
                />
            </ItemGroup>
            {isShown ? <SecretKey /> : null}
        </>
    );
}

function SecretKey() {
    const { credentials } = useAuth();
    // Swaps the copy icon for a check mark, which goes back by itself.
    const [isCopied, markCopied] = useBriefly(COPIED_MS);
    // A copied key can be read by other apps, so a press that was not meant must not copy it.
    const { isNew, whenMeant } = useDecision('');
    // Without credentials nothing is copied. The check mark appears only after copySecretKey has
    // resolved to a truthy result, so a failed copy is not shown as done.
    const handleCopySecret = async () => {
        if (credentials && (await copySecretKey(credentials))) markCopied();
    };
    // The press is held back twice: the block is disabled while `isNew` is true, and `whenMeant`
    // wraps the handler. Without credentials the block still stands, with an empty text.
    return (
        <ItemGroup headerStyle={styles.close}>
            <Pressable role="button" disabled={isNew} style={styles.block} onPress={whenMeant(handleCopySecret)}>
                <View style={styles.head}>
                    <Text style={styles.caption}>{t('settingsAccount.secretKeyLabel')}</Text>
                    <Icon
                        name={isCopied ? 'checkmark-circle' : 'copy-outline'}
                        size={18}
                        style={isCopied ? styles.copied : styles.copy}
                    />
                </View>
                <Text style={styles.key}>{credentials ? formatSecretKeyForBackup(credentials.secret) : ''}</Text>
            </Pressable>
        </ItemGroup>
    );
}

/**
 * On the web the negative offset draws the focus outline inside the block's edge.
 */
const styles = StyleSheet.create(({ colors }) => ({
    close: { paddingTop: 0 },
    block: { gap: 8, padding: 16, _web: { outlineOffset: -2, borderRadius: 14 } },
    head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    caption: {
        ...Typography.default('semiBold'),
        flex: 1,
        fontSize: 11,
        letterSpacing: 0.5,
        textTransform: 'uppercase',
        color: colors.textSecondary,
    },
    copy: { color: colors.textSecondary },
    copied: { color: colors.success },
    key: { ...Typography.mono(), fontSize: 13, lineHeight: 20, letterSpacing: 0.5, color: colors.text },
}));
