/*
 * Stacks three parts in a column: a row with the new-session button, the session list, and a
 * settings button at the foot. The list alone stretches to fill the height that is left, so the
 * buttons keep their places above and below it. It also stands alone inside the Guard, whose
 * fallback is listFailed, while the buttons are outside and do not depend on it. Both labelled
 * buttons come from SidebarButton, and the archive toggle writes to an account setting instead of
 * telling the list directly.
 */
import { useRouter } from 'expo-router';
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { openNewSessionForm } from '@/components/home/homeDock';
import { MainView } from '@/components/home/MainView';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { selectedButton } from '@/components/kit/buttons/selectedButton';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { Guard } from '@/components/kit/Guard';
import { Icon, type IconName } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useHasArchivedSessions } from '@/hooks/session/useVisibleSessionListViewData';
import { useSafeArea } from '@/platform/screen/safeArea';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { FailurePage } from './FailurePage';
import { ShortcutHintBadge } from './shortcutHints';

/**
 * The account's sessions, for the side of the open screen. Above them is the button for a new session, below them the
 * settings.
 */
export const SidebarView = memo(() => {
    const router = useRouter();
    // An empty View of this height, under the padding for the safe area, moves the first buttons
    // below the strip that a header takes up.
    const headerHeight = useHeaderHeight();
    // Without archived sessions the toggle is not mounted, and the new-session button grows over
    // the whole row.
    const hasArchived = useHasArchivedSessions();
    // useSafeArea is a hook called inside the markup, so a return placed above this one would
    // change the order of hooks between renders.
    return (
        <View style={[styles.page, { paddingTop: useSafeArea().top }]}>
            <View style={{ height: headerHeight }} />
            <View style={styles.top}>
                <SidebarButton
                    icon="create-outline"
                    iconSize={16}
                    label={t('sidebar.newSession')}
                    shortcut="N"
                    onPress={() => openNewSessionForm(router)}
                />
                {hasArchived ? <ArchiveToggle /> : null}
            </View>
            <View style={styles.list}>
                <Guard fallback={listFailed}>
                    <MainView variant="sidebar" />
                </Guard>
            </View>
            <View style={styles.bottom}>
                <SidebarButton
                    icon="settings-outline"
                    iconSize={18}
                    label={t('settings.title')}
                    shortcut=","
                    onPress={() => router.navigate('/settings')}
                />
            </View>
        </View>
    );
});

function listFailed(error: unknown, retry: () => void) {
    return (
        <FailurePage title={t('errors.unknownError')} error={error}>
            <RoundButton title={t('common.retry')} onPress={retry} />
        </FailurePage>
    );
}

/**
 * The setting says what is hidden, but the button counts as selected when archived sessions show,
 * hence the negations. With isHidden true it has the outlined icon, the label for showing and no
 * selection, and a press writes false. In the style array selected comes after pressed, so its
 * background wins while a selected button is held down.
 */
function ArchiveToggle() {
    const [isHidden, setHidden] = useSettingMutable('hideInactiveSessions');
    return (
        <Pressable
            role="button"
            aria-label={isHidden ? t('sidebar.showArchived') : t('sidebar.hideArchived')}
            {...selectedButton(!isHidden)}
            style={({ pressed }) => [styles.toggle, pressed && styles.pressed, !isHidden && styles.selected]}
            onPress={() => setHidden(!isHidden)}
        >
            <Icon name={isHidden ? 'archive-outline' : 'archive'} size={18} />
        </Pressable>
    );
}

interface SidebarButtonProps {
    icon: IconName;
    iconSize: number;
    label: string;
    /**
     * Only the text for the hint badge. Nothing here binds the key, so a change of this value does
     * not change what the keyboard does.
     */
    shortcut: string;
    onPress: () => void;
}

/**
 * The label takes the free width and is cut to one line, which keeps the badge at the right end.
 * Icons of 16 and 18 are centred in a place 20 wide, so that labels start at the same distance
 * whatever the icon's size.
 */
function SidebarButton({ icon, iconSize, label, shortcut, onPress }: SidebarButtonProps) {
    return (
        <Pressable role="button" style={({ pressed }) => [styles.button, pressed && styles.pressed]} onPress={onPress}>
            <View style={styles.iconPlace}>
                <Icon name={icon} size={iconSize} />
            </View>
            <Text numberOfLines={1} style={styles.label}>
                {label}
            </Text>
            <ShortcutHintBadge shortcut={shortcut} />
        </Pressable>
    );
}

/**
 * The bottom inset is added to the padding of 8, so an inset of 34 gives 42 and the settings
 * button stays above the system's bar.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.header.background },
    top: { flexDirection: 'row', gap: 4, paddingHorizontal: 8, paddingBottom: 8 },
    list: { flex: 1 },
    bottom: {
        paddingHorizontal: 8,
        paddingTop: 8,
        paddingBottom: rt.insets.bottom + 8,
        borderTopWidth: StyleSheet.hairlineWidth,
        borderTopColor: theme.colors.divider,
    },
    button: {
        flexGrow: 1,
        flexShrink: 1,
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        height: 44,
        paddingHorizontal: 8,
        borderRadius: 10,
    },
    iconPlace: { width: 20, alignItems: 'center' },
    label: { ...Typography.default('semiBold'), flex: 1, fontSize: 15, color: theme.colors.text },
    toggle: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
    selected: { backgroundColor: theme.colors.surfaceSelected },
    pressed: { backgroundColor: theme.colors.surfacePressed },
}));
