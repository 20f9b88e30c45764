import { type ComponentProps, type ReactNode, useRef } from 'react';
import { useSessionVoice } from '@/components/voice/useSessionVoice';
import { VoiceBars, VoiceCards } from '@/components/voice/VoiceRows';
import { joinTexts } from '@/sync/ops/sessionDraft';
import { SessionComposer } from '../compose/SessionComposer';
import type { ComposerHandle } from '../compose/sendComposed';
import { CenteredInputWidth } from './CenteredInputWidth';

interface Props extends Omit<ComponentProps<typeof SessionComposer>, 'composerHandleRef' | 'microphone'> {
    active: boolean;
    embedded: boolean;
    headerBottom: number;
    /** Stands between the bars and the cards. */
    entryBar: ReactNode;
}

/** The composer and the steps of a spoken command above it. Their seconds tick here, away from the transcript. */
export function ComposerBlock({ active, embedded, headerBottom, entryBar, ...composer }: Props) {
    const composerHandleRef = useRef<ComposerHandle>(null);
    const voice = useSessionVoice(composer.session, { active, embedded });
    // What was typed while the gate asked stays.
    const edit = (text: string) =>
        composerHandleRef.current?.setMessage(joinTexts([composerHandleRef.current.getMessage(), text]));
    return (
        <>
            <VoiceBars voice={voice} />
            {entryBar}
            <VoiceCards voice={voice} headerBottom={headerBottom} onEdit={edit} />
            {/* The transcript's round button stands behind the composer's margin and its status row. */}
            <CenteredInputWidth isPorous>
                <SessionComposer {...composer} composerHandleRef={composerHandleRef} microphone={voice.microphone} />
            </CenteredInputWidth>
        </>
    );
}
