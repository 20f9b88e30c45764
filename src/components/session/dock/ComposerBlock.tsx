import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { GroundContext } from '@/components/kit/decision/ground';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { useCardRoom } from '@/components/voice/useCardRoom';
import { useSessionVoice } from '@/components/voice/useSessionVoice';
import { asksAtGate, VoiceCards, VoiceNotices, VoiceRecording } from '@/components/voice/VoiceRows';
import { Listeners } from '@/utils/listeners';
import { SessionComposer } from '../compose/SessionComposer';
import type { ComposerHandle } from '../compose/sendComposed';
import { CenteredInputWidth } from './CenteredInputWidth';

interface Props extends Omit<ComponentProps<typeof SessionComposer>, 'composerHandleRef' | 'microphone' | 'onContent'> {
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
    const room = useCardRoom(headerBottom);
    // The id of the card whose text is being edited. A card that closes together with its field does not report the end
    // of the editing, so an id that is no longer shown does not count.
    const [corrected, setCorrected] = useState<number | null>(null);
    const isCorrecting = corrected !== null && corrected === voice.words.toCheck?.id;
    // The cards stand on the composer, and the card of heard words also stands on the gate's card. When either of those
    // changes its height, the buttons above it move.
    const [ground] = useState(() => new Listeners());
    const gateCard = asksAtGate(voice.gate);
    // biome-ignore lint/correctness/useExhaustiveDependencies: another card has another height
    useLayoutEffect(() => ground.tell(), [ground, gateCard]);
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
            <CenteredInputWidth isPorous isHidden={isCorrecting && room.isCrowded} onHeightChange={() => ground.tell()}>
                <SessionComposer
                    {...composer}
                    composerHandleRef={composerHandleRef}
                    microphone={voice.microphone}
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
