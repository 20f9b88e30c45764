import { useRef, useState } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { hapticsLight } from '@/platform/input/haptics';
import { touches } from '@/platform/input/touches';
import type { VoiceProps } from '../agentInputProps';

const HOLD_MS = 250;
/** A finger that has slid further up than this takes the recording back. */
const CANCEL_DISTANCE = 60;
/**
 * A button counts as let go once the finger has left its surroundings, which is before the slide has come far enough.
 * With surroundings larger than any screen only a finger that lifts ends the hold.
 */
const EVERYWHERE = 10_000;

/** Hold to record, let go to send, slide up to take it back. Gives what the button must be told; `tap` is its own work. */
export function useHoldToTalk(offersVoice: boolean, voice: VoiceProps, tap: () => void) {
    const {
        isVoiceCommandRecording: isRecording,
        isVoiceCommandSending,
        onMicLongPress,
        onMicRelease,
        onMicCancel,
    } = voice;
    const [isHeld, setHeld] = useState(false);
    const [isCancelArmed, setCancelArmed] = useState(false);
    // The finger may lift before its last move has been drawn.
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
        // Without it at the end, a hold whose recording has ended by itself would count as a tap.
        onLongPress: canHold || isHeld ? hold : undefined,
        onPressIn: ({ nativeEvent }: GestureResponderEvent) => {
            finger.current.startY = nativeEvent.pageY;
            arm(false);
        },
        onPressMove: ({ nativeEvent }: GestureResponderEvent) => {
            if (isRecording) arm(finger.current.startY - nativeEvent.pageY > CANCEL_DISTANCE);
        },
        // A screen reader brings nothing but the press. A finger that held another session's microphone ends nothing here.
        onPress: (press: GestureResponderEvent) => {
            if (touches.originOf(press) === 'strayFinger') return;
            if (isRecording && offersVoice) end();
            else tap();
        },
        onPressOut: end,
    };
    return { isHeld, isCancelArmed, gestures };
}
