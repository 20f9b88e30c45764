import { createContext, use } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { formatShortcut, type ShortcutModifier } from '@/utils/input/shortcuts';

/** Which hints of keyboard shortcuts show beside the controls. */
export interface ShortcutHints {
    /** The key that is held down. */
    modifier: ShortcutModifier | null;
    visible: boolean;
    browserSafeShortcuts: boolean;
    /** The number from 1 to 9 that opens a session, by the session's id. */
    sessionShortcutNumbers: ReadonlyMap<string, number>;
}

/** A phone has no keyboard shortcuts, and shows no hints of them. */
export const noShortcutHints: ShortcutHints = {
    modifier: null,
    visible: false,
    browserSafeShortcuts: false,
    sessionShortcutNumbers: new Map(),
};

export const ShortcutHintsContext = createContext(noShortcutHints);

export const useShortcutHints = (): ShortcutHints => use(ShortcutHintsContext);

interface BadgeProps {
    /** The key, as it is labelled. */
    shortcut: string;
    style?: StyleProp<TextStyle>;
}

/** The keys that do the same as the control beside it. */
export function ShortcutHintBadge({ shortcut, style }: BadgeProps) {
    const { visible, modifier, browserSafeShortcuts } = useShortcutHints();
    if (!visible || !modifier) return null;
    return <Text style={[styles.badge, style]}>{formatShortcut(modifier, shortcut, browserSafeShortcuts)}</Text>;
}

export function SessionShortcutHintBadge({ sessionId, style }: Omit<BadgeProps, 'shortcut'> & { sessionId: string }) {
    const number = useShortcutHints().sessionShortcutNumbers.get(sessionId);
    return number === undefined ? null : <ShortcutHintBadge shortcut={String(number)} style={style} />;
}

const styles = StyleSheet.create((theme) => ({
    badge: {
        ...Typography.mono(),
        paddingHorizontal: 6,
        paddingVertical: 2,
        borderRadius: 4,
        fontSize: 11,
        color: theme.colors.textSecondary,
        backgroundColor: theme.colors.surfaceHigh,
        pointerEvents: 'none',
    },
}));
