/*
 * Draws one answer to a permission request as a button, which stays on screen after the decision
 * as part of the record. The caller works out the state and passes it in as flags; the button only
 * turns them into styles and accessibility props. While its answer is being sent, a pulsing ring
 * is laid over the border.
 */
import { memo } from 'react';
import { type GestureResponderEvent, Pressable } from 'react-native';
import Animated, { Easing, useAnimatedStyle } from 'react-native-reanimated';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { selectedButton } from '@/components/kit/buttons/selectedButton';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { useLoop } from '@/components/kit/motion/useLoop';
import { useReduceMotion } from '@/components/kit/motion/useReduceMotion';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

interface Props {
    label: string;
    numberOfLines?: number;
    /** The request still waits for an answer. */
    isOpen: boolean;
    isMarked: boolean;
    /**
     * Set apart from `isMarked`, because a withdrawn request dims every answer without marking
     * one.
     */
    isDimmed: boolean;
    /** This answer is on its way. */
    loading: boolean;
    /**
     * Wider than `loading`: while one answer is on its way, the caller disables the others too.
     */
    disabled: boolean;
    onPress: (press: GestureResponderEvent) => void;
}

/**
 * How far a button's touch area reaches beyond its edge: less than half of the gap between two answers, so that no
 * touch can hit both.
 */
const MARGIN = 3;

/**
 * While the request is open, an unmarked answer passes `undefined` to `selectedButton`, not
 * `false`: nothing has been decided against it yet. After the decision each button passes `true`
 * or `false`, and only the marked one keeps its bold label.
 */
export const PermissionActionButton = memo((props: Props) => {
    const { label, numberOfLines = 1, isOpen, isMarked, isDimmed, loading, disabled, onPress } = props;
    return (
        <Pressable
            role="button"
            aria-label={label}
            aria-busy={loading}
            {...selectedButton(isOpen && !isMarked ? undefined : isMarked)}
            disabled={disabled}
            hitSlop={MARGIN}
            style={({ pressed }) => [
                styles.button,
                isMarked && styles.marked,
                isDimmed && styles.dimmed,
                pressed && styles.pressed,
            ]}
            onPress={onPress}
        >
            <Text
                numberOfLines={scaledLines(numberOfLines)}
                style={[styles.label, (isOpen || isMarked) && styles.strong]}
            >
                {label}
            </Text>
            {loading ? <Ring /> : null}
        </Pressable>
    );
});

// Absolute offsets are measured from inside the button's border. So the ring covers that border and reaches one point
// beyond it.
const ring = {
    position: 'absolute',
    top: -2,
    right: -2,
    bottom: -2,
    left: -2,
    borderWidth: 2,
    borderRadius: 8,
    pointerEvents: 'none',
} as const;

/**
 * `from` and `to` are opacities, and the duration is in milliseconds.
 */
const glow = { from: 0.18, to: 0.52, timing: { duration: 720, easing: Easing.inOut(Easing.quad) }, turnsBack: true };

function Ring() {
    const borderColor = useUnistyles().theme.colors.text;
    const isStill = useReduceMotion();
    // The hook is called even when motion is reduced, since hooks must not be conditional; its
    // first argument keeps the loop from running. The ring then rests at `glow.to`, an opacity of
    // 0.52, so it can still be seen.
    const opacity = useLoop(!isStill, glow);
    const pulse = useAnimatedStyle(() => ({ opacity: isStill ? glow.to : opacity.get() }));
    return <Animated.View testID="answer-ring" style={[ring, { borderColor }, pulse]} />;
}

/**
 * The ring depends on the border and radius of `button`: 2 points out from inside a 1 point border
 * is 1 point beyond the edge, so its radius is 7 + 1 = 8. Change them together.
 */
const styles = StyleSheet.create((theme) => ({
    button: {
        minHeight: 34,
        maxWidth: '100%',
        justifyContent: 'center',
        paddingVertical: 9,
        paddingHorizontal: 12,
        borderRadius: 7,
        borderWidth: 1,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
        ...touchMargin(MARGIN),
    },
    marked: { backgroundColor: theme.colors.surfaceHighest },
    dimmed: { opacity: 0.52 },
    pressed: { opacity: 0.7 },
    label: { fontSize: 14, lineHeight: 18, color: theme.colors.text },
    strong: Typography.default('semiBold'),
}));
