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
/** How far a finger may move before that counts as a swipe or a scroll. */
const SLACK = 10;
/** A lifted finger counts as still moving for this many seconds. */
const TOSS = 0.05;

interface Props {
    /** The list may reuse this view for another session. */
    sessionId: string;
    /** The session is already being archived, so the row cannot be moved. */
    isArchiving: boolean;
    onArchive: () => void;
    /**
     * In a browser, the end of a swipe is also a press on the row. While the row is moved, it must not react to
     * presses.
     */
    children: (isMoved: boolean) => ReactNode;
}

/** Only one row at a time shows its button. */
let openRow: { close: () => void } | null = null;

function slideTo(target: number, offset: SharedValue<number>, onClosed: () => void): void {
    'worklet';
    const settle = (finished?: boolean) => {
        'worklet';
        if (finished && target === 0) scheduleOnRN(onClosed);
    };
    offset.set(withTiming(target, { duration: 180 }, settle));
}

/** A row that uncovers a button when it is swiped to the left. The button exists only while the row is moved. */
export function SwipeToArchive({ sessionId, isArchiving, onArchive, children }: Props) {
    const offset = useSharedValue(0);
    const start = useSharedValue(0);
    const [movedId, setMovedId] = useState<string | null>(null);
    const [row] = useState(() => {
        const rest = () => setMovedId(null);
        return { rest, close: () => slideTo(0, offset, rest) };
    });
    const isMoved = movedId === sessionId;
    // A ref that is read when a swipe begins, since the gesture stays the same for every session that this view shows.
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
    // Covers an open row, so that a tap closes the row and does not open its session.
    cover: StyleSheet.absoluteFill,
}));
