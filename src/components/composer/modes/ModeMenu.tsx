/*
 * Draws the popup in which a permission mode, a model or an effort level is picked. On a phone it
 * shows the one list that `kind` asks for; on a wider layout only the 'permission' kind opens it,
 * and one panel then holds all the lists. The rows are built from `modes` on each render by the
 * helpers in modeChoices, so the menu keeps no selection of its own. Choosing a row, tapping the
 * backdrop and pressing Back all lead to `onClose`, and the owner of the open state then takes the
 * menu away.
 */
import { useFocusEffect } from 'expo-router';
import { type ReactNode, useCallback } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { AnimatedClickAwayBackdrop } from '@/components/kit/glass/backdrops';
import { useMenuFocus } from '@/components/kit/menu/useMenuFocus';
import { takeBackButton } from '@/platform/input/backButton';
import { t } from '@/text/t';
import type { ModeProps } from '../agentInputProps';
import { AboveComposer, usePopupRoom } from '../popups/AboveComposer';
import { FloatingOverlay } from '../popups/FloatingOverlay';
import { ChoiceSection } from './ChoiceSection';
import {
    type ChoiceRow,
    canChangeEffort,
    effortRows,
    modelGroups,
    modelRows,
    permissionMenuTitle,
    permissionRows,
    plainRows,
} from './modeChoices';
import type { MenuKind } from './useComposerMenu';

interface Props {
    kind: MenuKind;
    modes: ModeProps;
    isPhone: boolean;
    composerHeight: number;
    /**
     * Should keep its identity between renders, because the Back handler is registered anew
     * whenever it changes.
     */
    onClose: () => void;
}

const oneGroup = (rows: ChoiceRow[]) => [{ key: 'all', rows }];

/** A menu of modes over the composer. A choice closes it, and so do Back and a tap anywhere else. */
export function ModeMenu({ kind, modes, isPhone, composerHeight, onClose }: Props) {
    // `sink` is taken off the gap below: a sink of 5 leaves 7 of the 12.
    const { sink, maxHeight } = usePopupRoom(400, composerHeight, composerHeight);
    // On a phone the effort menu needs a callback and at least one level. The permission and model
    // menus open regardless, and an empty model list has a text to show instead.
    const isShown = isPhone ? kind !== 'effort' || canChangeEffort(modes) : kind === 'permission';
    // Back is taken only while the menu is visible; otherwise a hidden menu would swallow the
    // press. What `takeBackButton` returns serves as the cleanup.
    useFocusEffect(useCallback(() => (isShown ? takeBackButton(onClose) : undefined), [isShown, onClose]));
    // This return has to stay below the hooks, which must run in the same order on every render.
    if (!isShown) return null;
    return (
        <>
            <AnimatedClickAwayBackdrop exitImmediately={!isPhone} style={styles.backdrop} onPress={onClose} />
            <AboveComposer gap={12 - sink} inset={isPhone ? 16 : 0}>
                <FloatingOverlay maxHeight={maxHeight} keyboardShouldPersistTaps="always">
                    <FocusedMenu>
                        {isPhone ? (
                            <ChoiceSection {...phoneMenu(kind, modes)} onChosen={onClose} />
                        ) : (
                            <CombinedMenu modes={modes} onClose={onClose} />
                        )}
                    </FocusedMenu>
                </FloatingOverlay>
            </AboveComposer>
        </>
    );
}

/**
 * A component of its own, so that the focus hook runs when the menu appears and not while ModeMenu
 * returns null.
 */
const FocusedMenu = ({ children }: { children: ReactNode }) => <View ref={useMenuFocus()}>{children}</View>;

function phoneMenu(kind: MenuKind, modes: ModeProps) {
    switch (kind) {
        case 'permission':
            return { title: permissionMenuTitle(modes), groups: oneGroup(permissionRows(modes)) };
        case 'model':
            return {
                title: t('agentInput.model.title'),
                groups: modelGroups(modes),
                emptyText: t('agentInput.model.configureInCli'),
            };
        // The title is the name of the current level, if there is one.
        case 'effort':
            return {
                title: modes.effortLevel?.name ?? t('agentInput.effort.title'),
                groups: oneGroup(effortRows(modes)),
            };
    }
}

/**
 * Models come as one flat list here, while the phone menu groups them by provider.
 */
function CombinedMenu({ modes, onClose }: Pick<Props, 'modes' | 'onClose'>) {
    // A plain function and not a component: a component defined during render would be a new type
    // each time, and its section would remount.
    const section = (title: string, rows: ChoiceRow[], emptyText?: string) => (
        <ChoiceSection title={title} groups={oneGroup(plainRows(rows))} emptyText={emptyText} onChosen={onClose} />
    );
    return (
        <>
            {section(permissionMenuTitle(modes), permissionRows(modes))}
            <View style={styles.columns}>
                <View style={styles.column}>
                    {section(t('agentInput.model.title'), modelRows(modes), t('agentInput.model.configureInCli'))}
                </View>
                {canChangeEffort(modes) ? (
                    <View style={[styles.column, styles.secondColumn]}>
                        {section(t('agentInput.effort.title'), effortRows(modes))}
                    </View>
                ) : null}
            </View>
        </>
    );
}

/**
 * The backdrop reaches 1000 points past each edge of its parent, to cover what lies around it.
 */
const styles = StyleSheet.create((theme) => ({
    backdrop: { top: -1000, right: -1000, bottom: -1000, left: -1000, zIndex: 999 },
    columns: { flexDirection: 'row', borderTopWidth: 1, borderColor: theme.colors.divider },
    column: { flex: 1 },
    secondColumn: { borderLeftWidth: 1, borderColor: theme.colors.divider },
}));
