/*
 * Shows a chip for each open panel, the counts of added and removed lines, and a plus button that
 * toggles a menu of further panels. The menu's state is not a plain boolean but the set of panels
 * it was opened for, so a change of panels closes it without any handler having to do so. While it
 * is open on a focused screen, it also takes the back button. Selecting and closing are left to
 * the callbacks, and a close first passes through `whenMeant`.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { AnimatedPopup } from '@/components/kit/motion/AnimatedPopup';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { takeBackButton } from '@/platform/input/backButton';
import type { GitStatus } from '@/sync/records';
import { t } from '@/text/t';
import { IconButton } from '../IconButton';
import { PanelChip } from './PanelChip';
import { PanelChoices, type PanelChoicesProps } from './PanelChoices';
import type { SidebarPanelKey } from './panels';

export interface SidebarHeaderProps extends PanelChoicesProps {
    activePanel: SidebarPanelKey | null;
    onSelectPanel: (key: SidebarPanelKey) => void;
    onClosePanel: (key: SidebarPanelKey) => void;
}

/** The chips of the open panels, and a menu that adds another panel. The menu covers the whole sidebar. */
export function SidebarHeader({ lines, ...props }: SidebarHeaderProps & { lines: GitStatus | null }) {
    const { openPanels, activePanel, onSelectPanel, onClosePanel } = props;
    // A short mark of the current panels: with two open and the changes in front it is 'changes
    // 2'. Opening or closing a panel alters the count, and selecting another one alters the name.
    const panels = `${activePanel} ${openPanels.length}`;
    const [menuOpenFor, setMenuOpenFor] = useState<string | null>(null);
    // Hiding the menu is not enough, the old mark has to be forgotten as well. Say the menu was
    // opened at 'changes 1' and all files were added, which gives 'allFiles 2'. Closing that panel
    // leads back to 'changes 1', and a mark still held would make the menu pop up again. Setting
    // state during render is allowed here because the condition is false on the next pass.
    if (menuOpenFor !== null && menuOpenFor !== panels) setMenuOpenFor(null);
    const isMenuOpen = menuOpenFor === panels;
    // Kept stable, since a new function on each render would make the focus effect below give up
    // the back button and take it again.
    const closeMenu = useCallback(() => setMenuOpenFor(null), []);
    // The inner useCallback is required: useFocusEffect runs again whenever it gets another
    // function. The result of takeBackButton is the cleanup, which runs when the menu closes or
    // the screen loses focus.
    useFocusEffect(useCallback(() => (isMenuOpen ? takeBackButton(closeMenu) : undefined), [isMenuOpen, closeMenu]));
    // The other choices close the menu by changing the panels. A new chat may leave them as they
    // are, for example 'sideChat 1' before and after, so here the menu has to be closed by hand.
    const createSideChat = () => {
        closeMenu();
        props.onCreateSideChat();
    };
    // When a panel closes, the next one moves to its place. With that of the side chats all of them end.
    const { whenMeant } = useDecision(String(openPanels.length));
    return (
        <>
            <View style={styles.header}>
                <View style={styles.chips}>
                    {openPanels.map((key) => (
                        <PanelChip
                            key={key}
                            panel={key}
                            isActive={key === activePanel}
                            onSelect={() => onSelectPanel(key)}
                            onClose={whenMeant(() => onClosePanel(key))}
                        />
                    ))}
                </View>
                {lines?.linesAdded ? <Text style={[styles.count, styles.added]}>+{lines.linesAdded}</Text> : null}
                {lines?.linesRemoved ? <Text style={[styles.count, styles.removed]}>-{lines.linesRemoved}</Text> : null}
                <IconButton
                    icon="plus"
                    label={t('files.addPanel')}
                    aria-expanded={isMenuOpen}
                    style={isMenuOpen && styles.pressed}
                    onPress={() => setMenuOpenFor(isMenuOpen ? null : panels)}
                />
            </View>
            {isMenuOpen ? (
                <View style={styles.layer}>
                    <Pressable aria-hidden tabIndex={-1} style={styles.backdrop} onPress={closeMenu} />
                    <AnimatedPopup exitImmediately>
                        <View style={styles.menu}>
                            <PanelChoices {...props} onCreateSideChat={createSideChat} />
                        </View>
                    </AnimatedPopup>
                </View>
            ) : null}
        </>
    );
}

/**
 * Sets both the header's height and the top of the menu's layer. The layer thus begins right below
 * the chips, and the plus button stays within reach to close the menu again.
 */
const HEIGHT = 56;

const styles = StyleSheet.create((theme) => ({
    header: { flexDirection: 'row', alignItems: 'center', gap: 4, height: HEIGHT, paddingLeft: 8, paddingRight: 4 },
    chips: { flex: 1, flexDirection: 'row', gap: 2 },
    count: { ...Typography.mono(), fontSize: 12 },
    added: { color: theme.colors.gitAddedText },
    removed: { color: theme.colors.gitRemovedText },
    pressed: { backgroundColor: theme.colors.surfaceSelected },
    layer: { ...StyleSheet.absoluteFill, top: HEIGHT, zIndex: 1, alignItems: 'flex-end', paddingHorizontal: 8 },
    backdrop: { ...StyleSheet.absoluteFill },
    menu: {
        width: 234,
        padding: 4,
        borderRadius: 16,
        borderWidth: 1,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
        boxShadow: `0 6px 20px ${theme.colors.glass.shadow}`,
    },
}));
