import type { ReactNode } from 'react';
import { Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { selectedButton } from '@/components/kit/buttons/selectedButton';
import { useSessionActionAlert } from '@/components/sessionActions/useSessionQuickActions';
import { useSessionPressHandlers } from '@/hooks/navigation/useNavigateToSession';
import { rowAtWork } from '@/platform/screen/rowAtWork';
import { t } from '@/text/t';

interface Props {
    sessionId: string;
    /** The session is open beside the list. */
    selected?: boolean;
    disabled?: boolean;
    isAtWork?: boolean;
    style: StyleProp<ViewStyle>;
    children: ReactNode;
}

/** Grey is visible on any background. */
const ripple = { color: 'rgba(128, 128, 128, 0.24)', foreground: true };

/**
 * The row of a session: a tap opens the session, a long press shows its menu. The touch feedback needs no render, since
 * there are many rows and fingers are quick.
 */
export function SessionPressable({ sessionId, selected = false, disabled, isAtWork = false, style, children }: Props) {
    const pressHandlers = useSessionPressHandlers(sessionId);
    const showActions = useSessionActionAlert(sessionId);
    return (
        <Pressable
            role="button"
            {...selectedButton(selected || undefined)}
            {...rowAtWork(isAtWork, t('taskStatus.state.running'))}
            disabled={disabled}
            android_ripple={ripple}
            style={[style, selected && styles.selected, styles.answering]}
            {...pressHandlers}
            onLongPress={showActions}
        >
            {children}
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    selected: { backgroundColor: theme.colors.surfaceSelected },
    // A browser has no ripple, so the background changes there.
    answering: { _web: { _active: { backgroundColor: theme.colors.surfacePressed } } },
}));
