import {
    type ComponentProps,
    type ReactNode,
    startTransition,
    useEffect,
    useLayoutEffect,
    useRef,
    useState,
} from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { GroundContext } from '@/components/kit/decision/ground';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { useCardRoom } from '@/components/voice/useCardRoom';
import { useSessionVoice } from '@/components/voice/useSessionVoice';
import { asksAtGate, VoiceCards, VoiceNotices, VoiceRecording } from '@/components/voice/VoiceRows';
import { keyboard } from '@/platform/input/keyboard';
import { Listeners } from '@/utils/listeners';
import { SessionComposer } from '../compose/SessionComposer';
import type { ComposerHandle } from '../compose/sendComposed';
import { CenteredInputWidth } from './CenteredInputWidth';

interface Props
    extends Omit<
        ComponentProps<typeof SessionComposer>,
        'composerHandleRef' | 'microphone' | 'isVoiceAsking' | 'onContent'
    > {
    active: boolean;
    embedded: boolean;
    headerBottom: number;
    /** Shown between the voice bars and the voice cards. */
    entryBar: ReactNode;
}

/**
 * The composer, and above it the steps of a spoken command. The seconds that they count are state of this component, so
 * that they do not render the transcript.
 */
export function ComposerBlock({ active, embedded, headerBottom, entryBar, ...composer }: Props) {
    const composerHandleRef = useRef<ComposerHandle>(null);
    const voice = useSessionVoice(composer.session, { active, embedded, onSend: composer.onSend });
    const [composerHeight, setComposerHeight] = useState(0);
    // The id of the card whose text is being edited. A card that closes together with its field does not report the end
    // of the editing, so an id that is no longer shown does not count.
    const [corrected, setCorrected] = useState<number | null>(null);
    const isCorrecting = corrected !== null && corrected === voice.words.toCheck?.id;
    const gateCard = asksAtGate(voice.gate);
    const room = useCardRoom(headerBottom, composerHeight, isCorrecting);
    // Otherwise the command would be out of sight, as on a phone on its side.
    const isKeyboardInTheWay = gateCard !== null && room.isTooLow && !isCorrecting;
    useEffect(() => {
        if (isKeyboardInTheWay) keyboard.dismiss();
    }, [isKeyboardInTheWay]);
    // The cards stand on the composer, and the card of heard words also stands on the gate's card. When either of those
    // changes its height, the buttons above it move.
    const [ground] = useState(() => new Listeners());
    // biome-ignore lint/correctness/useExhaustiveDependencies: another card, or another room, has another height
    useLayoutEffect(() => ground.tell(), [ground, gateCard, room.height]);
    return (
        <>
            <VoiceRecording voice={voice} />
            <LiveRegion style={styles.porous}>
                <VoiceNotices voice={voice} />
                {entryBar}
            </LiveRegion>
            <GroundContext value={ground.subscribe}>
                <VoiceCards voice={voice} room={room} onCorrecting={setCorrected} />
            </GroundContext>
            {/*
              The transcript's scroll button lies behind the composer's margin and its status row, so touches have to
              pass there.
            */}
            <CenteredInputWidth
                isPorous
                isHidden={room.isWithoutComposer}
                onHeightChange={(height) => {
                    ground.tell();
                    // What hides has no height, and must not come back because of that.
                    if (height > 0) startTransition(() => setComposerHeight(height));
                }}
            >
                <SessionComposer
                    {...composer}
                    composerHandleRef={composerHandleRef}
                    microphone={voice.microphone}
                    isVoiceAsking={gateCard !== null || voice.words.toCheck !== null}
                    onContent={voice.onContent}
                />
            </CenteredInputWidth>
        </>
    );
}

const styles = StyleSheet.create({
    // Touches beside its rows reach the transcript.
    porous: { pointerEvents: 'box-none', _web: { pointerEvents: 'none' } },
});
