import { type RefObject, useLayoutEffect, useRef } from 'react';
import { selectPendingCommunications } from '@/sync/agents/agentQuestions';
import { isKezMetadataV1 } from '@/sync/agents/kezMetadata';
import { getPendingChat, submitPendingChat } from '@/sync/newSession/pendingChats';
import { kezComposerClear } from '@/sync/ops/kezComposer';
import { sessionCancelCommunication } from '@/sync/ops/sessionCalls';
import type { ImagePickerItem } from '@/sync/outgoing';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { ownEntry } from '@/utils/values/ownEntry';
import { type ComposerHandle, createComposedSender, type SendingServices } from './sendComposed';

const readSession = (sessionId: string) => ownEntry(storage.getState().sessions, sessionId);

const services: SendingServices = {
    readSession,
    forgetDraft: (sessionId) => {
        if (isKezMetadataV1(readSession(sessionId)?.metadata)) kezComposerClear(sessionId);
        else storage.getState().updateSessionDraft(sessionId, null);
    },
    sendMessage: (sessionId, text, options) => sync.sendMessage(sessionId, text, options),
    cancelCommunication: sessionCancelCommunication,
};

interface Shown {
    sessionId: string | null;
    pendingChatId: string | null;
    images: readonly ImagePickerItem[];
    removeImage: (id: string) => void;
}

/** The chat's session is still starting. The field is emptied only when the chat has taken the text. */
function queueOnChat(id: string | null | undefined, composer: ComposerHandle | null): void {
    if (!id || !composer) return;
    const before = getPendingChat(id)?.queued;
    submitPendingChat(id, composer.getMessage());
    if (getPendingChat(id)?.queued !== before) composer.clearMessage();
}

/** What the send button does. It stays the same function: all that it needs is read when it is pressed. */
export function useSendHandler(composerHandleRef: RefObject<ComposerHandle | null>, shown: Shown): () => void {
    const latest = useRef<Shown>(null);
    const sender = useRef<ReturnType<typeof createComposedSender>>(null);
    useLayoutEffect(() => {
        latest.current = shown;
        return () => {
            latest.current = null;
        };
    });
    return () => {
        const { sessionId, pendingChatId, images = [] } = latest.current ?? {};
        if (!sessionId) return queueOnChat(pendingChatId, composerHandleRef.current);
        const send =
            sender.current ??
            createComposedSender(
                {
                    shownSessionId: () => latest.current?.sessionId ?? null,
                    composer: () => composerHandleRef.current,
                    removeImage: (id) => latest.current?.removeImage(id),
                },
                services,
            );
        sender.current = send;
        const questions = selectPendingCommunications(readSession(sessionId)?.agentState);
        void send({ sessionId, images, questions });
    };
}
