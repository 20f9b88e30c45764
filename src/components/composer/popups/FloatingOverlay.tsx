import type { ReactNode, Ref } from 'react';
import { ScrollView, type ScrollViewProps, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { LocalBlurHalo } from '@/components/kit/glass/LocalBlurHalo';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { AnimatedPopup } from '@/components/kit/motion/AnimatedPopup';

interface Props extends Pick<ScrollViewProps, 'keyboardShouldPersistTaps'> {
    children?: ReactNode;
    maxHeight?: number;
    showScrollIndicator?: boolean;
    /** Lets the page behind the panel shine through. */
    isTranslucent?: boolean;
    scrollRef?: Ref<ScrollView>;
}

const RADIUS = 24;

/** A panel of glass that floats over the page and scrolls what does not fit. */
export function FloatingOverlay(props: Props) {
    const { children, isTranslucent, scrollRef } = props;
    const { maxHeight = 240, showScrollIndicator = false, keyboardShouldPersistTaps = 'handled' } = props;
    return (
        <FloatingPanel maxHeight={maxHeight} isTranslucent={isTranslucent}>
            <ScrollView
                ref={scrollRef}
                nestedScrollEnabled
                showsVerticalScrollIndicator={showScrollIndicator}
                keyboardShouldPersistTaps={keyboardShouldPersistTaps}
            >
                {children}
            </ScrollView>
        </FloatingPanel>
    );
}

/** The panel without its scroll view, for content that scrolls by itself. */
export function FloatingPanel(
    props: Pick<Props, 'children' | 'maxHeight' | 'isTranslucent'> & { exitImmediately?: boolean },
) {
    const { children, maxHeight, isTranslucent, exitImmediately } = props;
    return (
        <AnimatedPopup exitImmediately={exitImmediately} style={{ maxHeight }}>
            <LocalBlurHalo borderRadius={RADIUS} />
            <View style={styles.shadow} />
            <MobileGlassSurface nativeEffect style={[styles.panel, isTranslucent && styles.translucent, { maxHeight }]}>
                {children}
            </MobileGlassSurface>
        </AnimatedPopup>
    );
}

const styles = StyleSheet.create((theme) => ({
    // A shadow of its own in place of Android's elevation, whose shadow would show through the glass.
    shadow: {
        ...StyleSheet.absoluteFill,
        borderRadius: RADIUS,
        pointerEvents: 'none',
        boxShadow: `0 16px 36px ${theme.colors.glass.shadow}`,
    },
    panel: {
        overflow: 'hidden',
        borderRadius: RADIUS,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.border,
        backgroundColor: theme.colors.surface,
    },
    translucent: { backgroundColor: theme.colors.glass.backgroundStrong },
}));
