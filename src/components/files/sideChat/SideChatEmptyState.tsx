/*
 * Tells that there is no side chat yet and offers a button to start one. The whole state comes in
 * through the controls: they say whether a chat can be created and whether one is just being
 * created, and the button hands the press back to them. Nothing is kept here.
 */
import { Pressable } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { primaryColors } from '@/components/kit/buttons/primaryColors';
import { Icon } from '@/components/kit/Icon';
import { PageNotice } from '@/components/kit/PageNotice';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import type { SideChatControls } from './useSideChats';

export function SideChatEmptyState({ onCreateSideChat, canCreateSideChat, creatingSideChat }: SideChatControls) {
    // The spinner and the plus sign take this tint through their props, while the button's label
    // gets the same tint from the stylesheet below.
    const { tint } = primaryColors(useUnistyles().theme);
    const label = t(creatingSideChat ? 'sideChat.creating' : 'sideChat.startButton');
    // Blocked for two reasons: a second press during creation would ask for another chat, and
    // without a source there is nothing to start from. The hint below the button appears just for
    // the second reason, since the first one already shows in the label and the spinner.
    const disabled = creatingSideChat || !canCreateSideChat;
    return (
        <PageNotice icon="chatbubbles-outline" title={t('sideChat.emptyTitle')} text={t('sideChat.emptySubtitle')}>
            <Pressable
                role="button"
                aria-label={label}
                aria-busy={creatingSideChat}
                disabled={disabled}
                style={[styles.button, disabled && styles.disabled]}
                onPress={onCreateSideChat}
            >
                {creatingSideChat ? (
                    <Spinner label={null} color={tint} />
                ) : (
                    <Icon font="Octicons" name="plus" size={14} style={{ color: tint }} />
                )}
                <Text style={styles.label}>{label}</Text>
            </Pressable>
            {canCreateSideChat ? null : <Text style={styles.hint}>{t('sideChat.unavailable')}</Text>}
        </PageNotice>
    );
}

const styles = StyleSheet.create((theme) => ({
    button: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        minHeight: 44,
        marginTop: 8,
        paddingHorizontal: 18,
        borderRadius: 22,
        borderWidth: 1,
        borderColor: theme.colors.divider,
        backgroundColor: primaryColors(theme).background,
    },
    disabled: { opacity: 0.5 },
    label: { ...Typography.default('semiBold'), fontSize: 14, color: primaryColors(theme).tint },
    hint: { fontSize: 13, textAlign: 'center', color: theme.colors.textSecondary },
}));
