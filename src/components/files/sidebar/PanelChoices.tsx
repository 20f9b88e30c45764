/*
 * Offers what can be added to the sidebar: the changes and all files while they are not open yet,
 * and a new side chat at any time. FilesSidebar shows the choices as cards, SidebarHeader as rows
 * of its menu. Each choice runs the same callback from a press and, on a desktop, from its
 * keyboard shortcut. The shortcut is tied to the mounted choice, so it goes away together with the
 * card or the row.
 */
import { useIsFocused } from 'expo-router';
import { useEffect } from 'react';
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon, type OcticonName } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { desktop } from '@/platform/screen/desktop';
import { t } from '@/text/t';
import { formatShortcutChord, type ShortcutChord, SIDEBAR_PICKER_SHORTCUTS } from '@/utils/input/shortcuts';
import type { SideChatControls } from '../sideChat/useSideChats';
import { PANELS, type SidebarPanelKey } from './panels';

/**
 * Only the part of the side chat controls that starts a chat is needed here, so a caller does not
 * have to supply the others.
 */
export interface PanelChoicesProps
    extends Pick<SideChatControls, 'onCreateSideChat' | 'canCreateSideChat' | 'creatingSideChat'> {
    openPanels: readonly SidebarPanelKey[];
    onOpenPanel: (key: SidebarPanelKey) => void;
}

/** The panels that can still be opened: as cards in the empty sidebar, or as rows of its menu. */
export function PanelChoices({ asCards = false, ...props }: PanelChoicesProps & { asCards?: boolean }) {
    const { openPanels, onOpenPanel, onCreateSideChat, canCreateSideChat, creatingSideChat } = props;
    // 'sideChat' is left out of this list on purpose: its choice creates another chat, which makes
    // sense even while that panel is open. With `openPanels` of ['changes'] the choices are all
    // files and a new chat.
    const closed = (['changes', 'allFiles'] as const).filter((key) => !openPanels.includes(key));
    return (
        <>
            {closed.map((key) => (
                <Choice
                    key={key}
                    isCard={asCards}
                    icon={PANELS[key].icon}
                    label={t(PANELS[key].label)}
                    chord={SIDEBAR_PICKER_SHORTCUTS[key]}
                    onChoose={() => onOpenPanel(key)}
                />
            ))}
            <Choice
                isCard={asCards}
                icon={PANELS.sideChat.icon}
                label={t('sideChat.newChat')}
                chord={SIDEBAR_PICKER_SHORTCUTS.newSideChat}
                isBusy={creatingSideChat}
                disabled={creatingSideChat || !canCreateSideChat}
                onChoose={onCreateSideChat}
            />
        </>
    );
}

interface ChoiceProps {
    isCard: boolean;
    icon: OcticonName;
    label: string;
    chord: ShortcutChord;
    /**
     * Shows a spinner in place of the icon. It does not block presses by itself, so the caller
     * sets `disabled` too while a chat is being created.
     */
    isBusy?: boolean;
    disabled?: boolean;
    onChoose: () => void;
}

/** Its keyboard shortcut works for as long as this is shown. */
function Choice({ isCard, icon, label, chord, isBusy = false, disabled = false, onChoose }: ChoiceProps) {
    // The hook comes first in the condition because it has to run on each render, whatever
    // `disabled` is. A screen below another one in the stack stays mounted, and without the focus
    // check its choices would still react to the keys.
    const listens = useIsFocused() && !disabled;
    // The `disabled` of the Pressable stops presses but not the shortcut, so `listens` has to
    // cover that case, or the keys could start a second chat while the first is being created.
    // What onChord returns serves as the effect's cleanup. A changed `onChoose` registers again,
    // so the shortcut does not run an outdated callback.
    useEffect(() => (listens ? desktop?.onChord(chord, onChoose) : undefined), [listens, chord, onChoose]);
    return (
        <Pressable
            role="button"
            aria-label={label}
            aria-busy={isBusy}
            disabled={disabled}
            style={[styles.choice, isCard && styles.card, disabled && styles.disabled]}
            onPress={onChoose}
        >
            {isBusy ? <Spinner label={null} /> : <Icon font="Octicons" name={icon} size={16} />}
            <Text style={styles.label}>{label}</Text>
            {desktop ? (
                <Text aria-hidden style={styles.chord}>
                    {formatShortcutChord(desktop.shortcutModifier, chord)}
                </Text>
            ) : null}
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    choice: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 10,
        minHeight: 44,
        paddingHorizontal: 14,
        borderRadius: 12,
        _web: { _hover: { backgroundColor: theme.colors.surfacePressed } },
    },
    card: {
        minHeight: 56,
        borderWidth: 1,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surfaceHigh,
    },
    disabled: { opacity: 0.5 },
    label: { flex: 1, fontSize: 14, color: theme.colors.text },
    chord: { ...Typography.mono(), fontSize: 11, color: theme.colors.textSecondary },
}));
