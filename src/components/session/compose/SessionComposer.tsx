/*
 * Gathers everything the composer needs to know about a session and hands it to `ChatComposer` as
 * props. The session's record and state go through `resolveComposerOffers`, and its answer decides
 * which handlers are passed at all: a control that is not offered gets undefined. A pending chat
 * without a session borrows modes and metadata from the session it was opened beside. The
 * composer's handle is filled in by `ChatComposer` and used by `useSendHandler`, so both must get
 * the same ref.
 */
import { useRouter } from 'expo-router';
import { type RefObject, useEffect, useMemo } from 'react';
import type { VoiceProps } from '@/components/composer/agentInputProps';
import { useComposerModes } from '@/components/composer/modes/useComposerModes';
import { useImagePicker } from '@/components/composer/pictures/useImagePicker';
import { useSessionSuggestions } from '@/components/composer/suggestions/useSessionSuggestions';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { useSessionStatus } from '@/hooks/session/useSessionStatus';
import type { PendingChat } from '@/sync/newSession/pendingChats';
import { sessionSetAgentModes } from '@/sync/ops/agentModes';
import { sessionAbort } from '@/sync/ops/sessionCalls';
import type { Session } from '@/sync/records';
import { MISSING_SESSION } from '@/sync/sessions/missingSession';
import { UNKNOWN_COLOR, waitsForUser } from '@/sync/sessions/sessionState';
import { useIsLineDown, useLocalSetting, useSetting } from '@/sync/storage/hooks/accountHooks';
import { useSessionUsage } from '@/sync/storage/hooks/transcriptHooks';
import { sessionOf } from '@/sync/storage/sessionOf';
import { t } from '@/text/t';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import { useShownSession } from '../screen/useShownSession';
import { ChatComposer } from './ChatComposer';
import { resolveComposerOffers, resolveModelChange } from './composerOffers';
import type { ComposerHandle } from './sendComposed';
import { useSendHandler } from './useSendHandler';

interface Props {
    /**
     * May be set while `session` is still null. Draft, pictures, suggestions and sending go by
     * this id, while the offers wait for the record.
     */
    sessionId: string | null;
    session: Session | null;
    /**
     * The chat as it was opened, before it had a session. Its id leads to its own draft, and its
     * anchor lends the modes.
     */
    pending: PendingChat | null;
    composerHandleRef: RefObject<ComposerHandle | null>;
    /** Undefined where nobody can talk to the session. */
    microphone: VoiceProps | undefined;
    /** A card asks about a spoken command, and needs room above the composer. */
    isVoiceAsking: boolean;
    /**
     * Not read here. Like `showStatusDetails` and `onActionAreaOffsetChange`, it reaches the
     * composer through `dock`.
     */
    onContent: () => void;
    /** Called when the send button is pressed and there is something to send. */
    onSend: () => void;
    showStatusDetails: boolean;
    onActionAreaOffsetChange: (offset: number) => void;
}

/**
 * Made once outside the component, so that each render passes the same array.
 */
const PREFIXES = ['@', '/'];

/** Connects the composer to a session: what it shows, what it offers, and what its controls do. */
export function SessionComposer({
    sessionId,
    session,
    pending,
    composerHandleRef,
    microphone,
    isVoiceAsking,
    onSend,
    ...dock
}: Props) {
    const router = useRouter();
    // Hooks cannot be skipped, so `useSessionUsage` needs a string even without a session. The
    // handlers that use `id` are offered only when there is a session.
    const id = sessionId ?? '';
    const pendingChatId = pending?.id ?? null;
    // Until a starting chat has its session, the modes are those of the session beside which the chat was opened.
    const anchor = useShownSession(pending?.anchorSessionId ?? null);
    // Used for modes and metadata only. Status and offers come from `session` itself, so a pending
    // chat shows the modes of its neighbour but gets no handler that could change them there.
    const composerSession = session ?? anchor;
    const modes = useComposerModes(composerSession);
    const { state, statusText, statusColor, statusDotColor, isPulsing } = useSessionStatus(session ?? MISSING_SESSION);
    const isLineDown = useIsLineDown();
    // A line that is down takes precedence over the session's own status. The memo keeps the same
    // object as long as none of its parts change.
    const connectionStatus = useMemo(
        () =>
            isLineDown
                ? { text: t('status.lineDown'), color: UNKNOWN_COLOR, dotColor: UNKNOWN_COLOR }
                : { text: statusText, color: statusColor, dotColor: statusDotColor, isPulsing },
        [isLineDown, statusText, statusColor, statusDotColor, isPulsing],
    );
    const offers = resolveComposerOffers(session, state);
    const wantsExperiments = useSetting('experiments');
    const isTablet = useIsTablet();
    const isZen = useLocalSetting('zenMode');
    const hasFileViewer = !isTablet && wantsExperiments && offers.canBrowseFiles;

    const { selectedImages, preparingImages, attachImages, removeImage, addImages, clearImages } =
        useImagePicker(sessionId);
    // Only a session that is there can say that it takes no pictures.
    const hasStrayImages = session !== null && !offers.canAttachImages && selectedImages.length > 0;
    // Pictures may have been picked before it was known that the session takes none. The composer
    // then gets neither the pictures nor `onRemoveImage`, so the user could not take them away.
    // Clearing changes state and therefore belongs in an effect; once the list is empty, the
    // condition is false and the effect rests.
    useEffect(() => {
        if (hasStrayImages) clearImages();
    }, [hasStrayImages, clearImages]);
    const { send, isSending } = useSendHandler(composerHandleRef, { sessionId, pendingChatId });
    const usage = useSessionUsage(id);

    // The spreads come first, so that the props named below them win over any of the same name.
    // Focus on mount is meant for a chat that was just opened and has no session yet.
    return (
        <ChatComposer
            {...dock}
            {...modes}
            {...microphone}
            {...(offers.canAttachImages && {
                selectedImages,
                preparingImages,
                onPickImages: attachImages,
                onRemoveImage: removeImage,
                onAddImages: addImages,
            })}
            composerHandleRef={composerHandleRef}
            sessionId={sessionId}
            pendingChatId={pendingChatId}
            focusOnMount={pending !== null && session === null}
            placeholder={t('session.inputPlaceholder')}
            metadata={composerSession?.metadata}
            isAgentWaiting={isVoiceAsking || waitsForUser(state)}
            onPermissionModeChange={
                offers.canChoosePermission ? ({ key }) => sessionSetAgentModes(id, { permissionMode: key }) : undefined
            }
            onModelModeChange={
                session !== null && offers.canChooseModel
                    ? (model) => {
                          // Reads the session again at the moment of the choice, because the
                          // effort may have changed since this render and `resolveModelChange`
                          // compares the new model with it. If the session is gone by then,
                          // nothing is set.
                          const chosenFor = sessionOf(id);
                          if (chosenFor) sessionSetAgentModes(id, resolveModelChange(chosenFor, model));
                      }
                    : undefined
            }
            onEffortLevelChange={
                offers.canChooseEffort ? ({ key }) => sessionSetAgentModes(id, { effortLevel: key }) : undefined
            }
            connectionStatus={session || isLineDown ? connectionStatus : undefined}
            blockSend={offers.blockSend}
            onSend={() => {
                // Nothing waits for the outcome here: `onSend` learns of the press, not of a
                // delivery.
                send();
                onSend();
            }}
            isSending={isSending}
            isSendDisabled={preparingImages > 0}
            onAbort={offers.canAbort ? () => sessionAbort(id) : undefined}
            showAbortButton={offers.showAbortButton}
            onFileViewerPress={hasFileViewer ? () => router.navigate(`${getSessionRoute(id)}/files`) : undefined}
            autocompletePrefixes={PREFIXES}
            autocompleteSuggestions={useSessionSuggestions(sessionId)}
            usageData={usage ?? undefined}
            alwaysShowContextSize={useSetting('alwaysShowContextSize')}
            // A narrow window has no switch by which its controls would come back.
            zenMode={isTablet && isZen}
            sessionStatusUsageLimits={session?.agentState?.usageLimits}
        />
    );
}
