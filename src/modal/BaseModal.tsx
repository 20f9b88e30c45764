import type { ReactNode } from 'react';
import { Modal as PlatformModal } from 'react-native';
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { useCover } from '@/components/kit/decision/useCover';
import { AnimatedBlurBackdrop } from '@/components/kit/glass/backdrops';
import { dialogEnter } from '@/components/kit/motion/motion';
import { useArrival } from '@/components/kit/motion/useArrival';
import { useReduceMotion } from '@/components/kit/motion/useReduceMotion';
import { useSafeArea } from '@/platform/screen/safeArea';
import { dialogWindow } from '@/platform/system/dialogWindow';
import { DIALOG_TITLE_ID } from './dialogTitle';

interface Props {
    children: ReactNode;
    /** Called when the user wants to close the dialog by Back, by Escape or by a tap beside the content. */
    onClose?: () => void;
    closeOnBackdrop?: boolean;
}

/** A window above all screens with its content in the middle of a blurred, dimmed page. */
export function BaseModal({ children, onClose, closeOnBackdrop = true }: Props) {
    useCover();
    const reduceMotion = useReduceMotion();
    const { top, bottom } = useSafeArea();
    const progress = useArrival(dialogEnter);
    const growing = useAnimatedStyle(() => ({
        opacity: progress.get(),
        transform: [{ scale: 0.9 + 0.1 * progress.get() }],
    }));
    // The window keeps its size when the keyboard opens, so the content has to make room for it.
    const keyboard = useReanimatedKeyboardAnimation();
    const aboveKeyboard = useAnimatedStyle(() => ({ paddingBottom: Math.max(0, -keyboard.height.get()) }));
    return (
        <PlatformModal
            visible
            aria-labelledby={DIALOG_TITLE_ID}
            transparent
            statusBarTranslucent
            navigationBarTranslucent
            animationType={reduceMotion ? 'none' : dialogWindow.animation}
            onRequestClose={onClose ?? (() => {})}
        >
            <Animated.View style={[styles.window, aboveKeyboard]}>
                {/* Before the backdrop, so that the browser finds the first control here; `zIndex` keeps it above. */}
                <Animated.View style={[styles.content, { marginTop: top + 16, marginBottom: bottom + 16 }, growing]}>
                    {children}
                </Animated.View>
                <AnimatedBlurBackdrop
                    blurIntensity={44}
                    dimColor="rgba(0, 0, 0, 0.42)"
                    onPress={closeOnBackdrop ? onClose : undefined}
                />
            </Animated.View>
        </PlatformModal>
    );
}

// No style here may depend on the window. When such a style changes, the phone draws an animated view as it was before
// its animation, and this one was invisible then.
const styles = StyleSheet.create({
    window: { flex: 1, alignItems: 'center', justifyContent: 'center' },
    content: {
        zIndex: 1,
        flexShrink: 1,
        maxWidth: '100%',
        pointerEvents: 'box-none',
        _web: { pointerEvents: 'auto' },
    },
});
