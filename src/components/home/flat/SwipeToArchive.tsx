import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Pressable, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { StyleSheet } from 'react-native-unistyles';
import { scheduleOnRN } from 'react-native-worklets';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { mouse } from '@/platform/input/mouse';
import { t } from '@/text/t';

const ACTION_WIDTH = 112;
/** How far a finger may stray before it swipes or scrolls. */
const SLACK = 10;
/** Seconds for which a lifted finger counts as still moving. */
const TOSS = 0.05;

interface Props {
    /** A list may give the view to another session. */
    sessionId: string;
    /** Runs already: the row stays where it is. */
    isArchiving: boolean;
    onArchive: () => void;
    /** In a browser, a finger that lets go of the row after a swipe has also pressed it: then it must not answer. */
    children: (isMoved: boolean) => ReactNode;
}

/** One row at a time has its button out. */
let openRow: { close: () => void } | null = null;

function slideTo(target: number, offset: SharedValue<number>, onClosed: () => void): void {
    'worklet';
    const settle = (finished?: boolean) => {
        'worklet';
        if (finished && target === 0) scheduleOnRN(onClosed);
    };
    offset.set(withTiming(target, { duration: 180 }, settle));
}

/** A row that a swipe to the left moves off a button. While it lies still there is only the row. */
export function SwipeToArchive({ sessionId, isArchiving, onArchive, children }: Props) {
    const offset = useSharedValue(0);
    const start = useSharedValue(0);
    const [movedId, setMovedId] = useState<string | null>(null);
    const [row] = useState(() => {
        const rest = () => setMovedId(null);
        return { rest, close: () => slideTo(0, offset, rest) };
    });
    const isMoved = movedId === sessionId;
    // Read when a swipe begins: the gesture itself is the same for every session that the row is given.
    const currentId = useRef(sessionId);
    useLayoutEffect(() => {
        if (currentId.current === sessionId) return;
        currentId.current = sessionId;
        offset.set(0);
    }, [sessionId, offset]);

    const beginMove = () => {
        if (openRow !== row) openRow?.close();
        openRow = row;
        setMovedId(currentId.current);
    };
    const { rest } = row;
    const swipe = Gesture.Pan()
        .enabled(!isArchiving)
        .mouseButton(mouse.dragButtons)
        .activeOffsetX(isMoved ? [-SLACK, SLACK] : -SLACK)
        .failOffsetY([-SLACK, SLACK])
        .onStart(() => {
            'worklet';
            start.set(offset.get());
            scheduleOnRN(beginMove);
        })
        .onUpdate(({ translationX }) => {
            'worklet';
            offset.set(Math.min(0, Math.max(-ACTION_WIDTH, start.get() + translationX)));
        })
        .onEnd(({ velocityX }) => {
            'worklet';
            slideTo(offset.get() + velocityX * TOSS < -ACTION_WIDTH / 2 ? -ACTION_WIDTH : 0, offset, rest);
        });
    const slide = useAnimatedStyle(() => ({ transform: [{ translateX: offset.get() }] }));

    return (
        <View style={styles.frame}>
            {isMoved ? (
                <Pressable
                    role="button"
                    disabled={isArchiving}
                    style={({ pressed }) => [styles.action, pressed && styles.actionPressed]}
                    onPress={() => {
                        row.close();
                        onArchive();
                    }}
                >
                    <Icon name="archive-outline" size={22} style={styles.actionText} />
                    <Text numberOfLines={2} style={[styles.actionText, styles.actionLabel]}>
                        {t('sessionInfo.archiveSession')}
                    </Text>
                </Pressable>
            ) : null}
            <GestureDetector gesture={swipe} touchAction="pan-y">
                <Animated.View style={slide}>
                    {children(isMoved)}
                    {isMoved ? <Pressable aria-hidden tabIndex={-1} style={styles.cover} onPress={row.close} /> : null}
                </Animated.View>
            </GestureDetector>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    frame: { overflow: 'hidden' },
    action: {
        position: 'absolute',
        top: 0,
        right: 0,
        bottom: 0,
        width: ACTION_WIDTH,
        gap: 4,
        paddingHorizontal: 8,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: theme.colors.status.error,
    },
    actionPressed: { opacity: 0.8 },
    actionText: { color: '#FFFFFF' },
    actionLabel: { ...Typography.default('semiBold'), fontSize: 12, lineHeight: 16, textAlign: 'center' },
    // A tap on a row that is open closes it, and opens nothing.
    cover: StyleSheet.absoluteFill,
}));
