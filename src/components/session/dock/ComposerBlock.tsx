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
    /** Stands between the bars and the cards. */
    entryBar: ReactNode;
}

/** The composer and the steps of a spoken command above it. Their seconds tick here, away from the transcript. */
export function ComposerBlock({ active, embedded, headerBottom, entryBar, ...composer }: Props) {
    const composerHandleRef = useRef<ComposerHandle>(null);
    const voice = useSessionVoice(composer.session, { active, embedded, onSend: composer.onSend });
    const room = useCardRoom(headerBottom);
    // A card that goes with its field does not say that the writing has ended.
    const [corrected, setCorrected] = useState<number | null>(null);
    const isCorrecting = corrected !== null && corrected === voice.words.toCheck?.id;
    // The cards stand upon the composer, and that of what was heard upon the gate's.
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
            {/* The transcript's round button stands behind the composer's margin and its status row. */}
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
