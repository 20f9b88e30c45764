import { useFocusEffect } from 'expo-router';
import { type RefObject, useCallback, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { pictureTrayOf } from '@/components/composer/pictures/pictureTrays';
import { selectPendingCommunications } from '@/sync/agents/agentQuestions';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import { getPendingChat, submitPendingChat } from '@/sync/newSession/pendingChats';
import { kezComposerClear } from '@/sync/ops/kezComposer';
import { sessionCancelCommunication } from '@/sync/ops/sessionCalls';
import { saveSessionDraft } from '@/sync/ops/sessionDraft';
import { sessionOf } from '@/sync/storage/sessionOf';
import { sync } from '@/sync/sync';
import { ComposedSender, type ComposerHandle } from './sendComposed';

/** One for all screens: a session's next composer has to know what an earlier one is still sending. */
const sender = new ComposedSender({
    readSession: sessionOf,
    replaceDraft: (sessionId, text) => {
        if (text === '' && isKezMetadataV1(sessionOf(sessionId)?.metadata)) kezComposerClear(sessionId);
        else saveSessionDraft(sessionId, text);
    },
    removeImage: (sessionId, imageId) => pictureTrayOf(sessionId).removeImage(imageId),
    followImages: (sessionId, images, onTakenAway) => pictureTrayOf(sessionId).follow(images, onTakenAway),
    sendMessage: (sessionId, text, options) => sync.sendMessage(sessionId, text, options),
    cancelCommunication: sessionCancelCommunication,
});

interface Shown {
    sessionId: string | null;
    pendingChatId: string | null;
}

/** For a chat whose session is still starting. The field is emptied only if the chat has taken the text. */
function queueOnChat(id: string | null | undefined, composer: ComposerHandle | null): void {
    if (!id || !composer) return;
    const before = getPendingChat(id)?.queued;
    submitPendingChat(id, composer.getMessage());
    if (getPendingChat(id)?.queued !== before) composer.clearMessage();
}

/**
 * What the send button does, and whether a message is still being sent. `send` reads all that it needs when it is
 * pressed.
 */
export function useSendHandler(composerHandleRef: RefObject<ComposerHandle | null>, shown: Shown) {
    const { sessionId } = shown;
    const latest = useRef<Shown>(null);
    useLayoutEffect(() => {
        latest.current = shown;
        return () => {
            latest.current = null;
        };
    });
    // A composer on a covered screen is not registered: it takes the stored draft when it is shown again.
    useFocusEffect(
        useCallback(
            () => (sessionId ? sender.follow(sessionId, () => composerHandleRef.current) : undefined),
            [sessionId, composerHandleRef],
        ),
    );
    const isSending = useSyncExternalStore(sender.subscribe, () => sender.isSending(sessionId));
    const send = () => {
        const { sessionId, pendingChatId } = latest.current ?? {};
        if (!sessionId) return queueOnChat(pendingChatId, composerHandleRef.current);
        composerHandleRef.current?.moveCaretToEnd();
        void sender.send({
            sessionId,
            text: composerHandleRef.current?.getMessage() ?? '',
            images: pictureTrayOf(sessionId).getImages(),
            questions: selectPendingCommunications(sessionOf(sessionId)?.agentState),
        });
    };
    return { send, isSending };
}
