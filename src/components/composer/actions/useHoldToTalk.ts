import { useRef, useState } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { hapticsLight } from '@/platform/input/haptics';
import { touches } from '@/platform/input/touches';
import type { VoiceProps } from '../agentInputProps';

const HOLD_MS = 250;
/** A finger that has slid up further than this cancels the recording. */
const CANCEL_DISTANCE = 60;
/**
 * React Native ends a press as soon as the finger leaves the button's surroundings, which is before a slide is long
 * enough to cancel. With surroundings larger than any screen, the hold ends only when the finger lifts.
 */
const EVERYWHERE = 10_000;

/**
 * Hold to record, let go to send, slide up to cancel. Returns the props for the button; `tap` is what it does without a
 * hold.
 */
export function useHoldToTalk(offersVoice: boolean, voice: VoiceProps, tap: (press: GestureResponderEvent) => void) {
    const {
        isVoiceCommandRecording: isRecording,
        isVoiceCommandSending,
        onMicLongPress,
        onMicRelease,
        onMicCancel,
    } = voice;
    const [isHeld, setHeld] = useState(false);
    const [isCancelArmed, setCancelArmed] = useState(false);
    // A ref, since the finger may lift before its last move has been rendered.
    const finger = useRef({ startY: 0, isCancelArmed: false });
    const canHold = offersVoice && !isVoiceCommandSending && !!onMicLongPress;

    const arm = (isArmed: boolean) => {
        if (isArmed === finger.current.isCancelArmed) return;
        finger.current.isCancelArmed = isArmed;
        setCancelArmed(isArmed);
    };
    const hold = () => {
        hapticsLight();
        setHeld(true);
        onMicLongPress?.();
    };
    const end = () => {
        const isCancelled = isRecording && finger.current.isCancelArmed;
        arm(false);
        setHeld(false);
        if (isCancelled) onMicCancel?.();
        else onMicRelease?.();
    };
    const gestures = {
        delayLongPress: HOLD_MS,
        cancelable: !isHeld,
        pressRetentionOffset: canHold || isHeld ? EVERYWHERE : undefined,
        // It has to be there until the hold ends. Without it, a hold whose recording has already ended by itself would
        // count as a tap.
        onLongPress: canHold || isHeld ? hold : undefined,
        onPressIn: ({ nativeEvent }: GestureResponderEvent) => {
            finger.current.startY = nativeEvent.pageY;
            arm(false);
        },
        onPressMove: ({ nativeEvent }: GestureResponderEvent) => {
            if (isRecording) arm(finger.current.startY - nativeEvent.pageY > CANCEL_DISTANCE);
        },
        // A screen reader sends only this event, without the touches before it. A finger that held the microphone of
        // another session must not end anything here.
        onPress: (press: GestureResponderEvent) => {
            if (touches.originOf(press) === 'strayFinger') return;
            if (isRecording && offersVoice) end();
            else tap(press);
        },
        onPressOut: end,
    };
    return { isHeld, isCancelArmed, gestures };
}
