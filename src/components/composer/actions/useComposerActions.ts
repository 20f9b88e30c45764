import { type RefObject, useEffect, useRef } from 'react';
import type { GestureResponderEvent } from 'react-native';
import { useIsNew } from '@/components/kit/decision/useIsNew';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import { hapticsError, hapticsLight } from '@/platform/input/haptics';
import { takeFocusFromButton } from '@/platform/input/keepFieldFocus';
import { resolveMicTapAction } from '@/sync/voice/micTapAction';
import type { AgentInputProps } from '../agentInputProps';
import type { ShakerHandle } from '../popups/Shaker';
import { isMeantForForm } from './formGaveWay';
import { type PrimaryAction, resolveAgentInputPrimaryAction } from './primaryAction';
import { useStop } from './useStop';

export interface ComposerActions {
    primary: PrimaryAction;
    hasText: boolean;
    hasContent: boolean;
    isStopping: boolean;
    /**
     * The button has only just changed to "Stop", or to "Send" for a text from earlier: a finger that comes down now
     * was aimed at what the button showed before. Once "Stop" is no longer new, it takes every press, even from a
     * finger that just goes on tapping: a needless stop costs little, a missed one much. Only where a form has given way
     * to its session it takes no tap that goes on from there, since the stop would cost the task.
     */
    isNew: boolean;
    /** A tap on the phone's main button. */
    tap(press: GestureResponderEvent): void;
    send(): void;
    stop(): void;
}

interface Surroundings {
    field: RefObject<MultiTextInputHandle | null>;
    /** Shakes if the session takes no message now. */
    panelShaker: RefObject<ShakerHandle | null>;
    /**
     * Whether the field had a text when it last told. The field may be ahead of this, so a press asks the field itself.
     */
    hasText: boolean;
    isPhone: boolean;
}

/** What the composer's buttons do, and the ref of the stop button, which shakes if the agent could not be stopped. */
export function useComposerActions(props: AgentInputProps, { field, panelShaker, hasText, isPhone }: Surroundings) {
    const { blockSend, isSending, isSendDisabled, showAbortButton, onAbort, onSend, onMicPress, onContent } = props;
    const stopShaker = useRef<ShakerHandle>(null);
    const { isStopping, canAbort, stop, allowAgain } = useStop({ onAbort, showAbortButton }, stopShaker);
    const hasImages = !!props.selectedImages?.length;
    const hasContent = hasText || hasImages || !!props.preparingImages;
    const primary = resolveAgentInputPrimaryAction({
        hasComposerContent: hasContent,
        isSendBlocked: blockSend,
        isSendDisabled,
        isSending,
        // While a recording runs, the microphone stays where it is, since that is where the recording is ended.
        showAbortButton: showAbortButton && !props.isVoiceCommandRecording,
        canAbort,
        canVoice: isPhone && !!onMicPress,
    });
    // The wide row always has a stop button, so that one never comes up under a finger.
    const comesUp = isPhone && primary === 'stop';
    const isNewStop = useIsNew(String(comesUp));
    const isNewScreen = useIsNew('');
    const isNew = comesUp ? isNewStop : isNewScreen && primary !== 'voice';
    useEffect(() => {
        if (hasContent) onContent?.();
    }, [hasContent, onContent]);
    const hasTextNow = () => !!field.current?.getText().trim();

    const send = () => {
        if (blockSend) {
            if (!hasTextNow() || isSending) return;
            hapticsError();
            panelShaker.current?.shake();
            return;
        }
        if (isSendDisabled || isSending) return;
        hapticsLight();
        if (!hasImages && !hasTextNow()) return;
        allowAgain();
        onSend();
        takeFocusFromButton(field.current);
    };

    const tap = (press: GestureResponderEvent) => {
        const state = {
            hasContent: hasImages || hasTextNow(),
            canStop: primary === 'stop',
            canTalk: primary === 'voice',
        };
        switch (resolveMicTapAction(state)) {
            case 'send':
                return send();
            case 'stop':
                return isNew || isMeantForForm(press) ? undefined : stop();
            case 'hint':
                hapticsLight();
                return onMicPress?.();
        }
    };

    const actions: ComposerActions = { primary, hasText, hasContent, isStopping, isNew, tap, send, stop };
    return { actions, stopShaker };
}
