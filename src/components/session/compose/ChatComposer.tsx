import { memo, type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { AgentInput } from '@/components/composer/AgentInput';
import type { AgentInputProps } from '@/components/composer/agentInputProps';
import { claimComposerFocus } from '@/components/composer/draft/claimComposerFocus';
import { takeTyping } from '@/components/composer/draft/typingOn';
import { useDraft } from '@/components/composer/draft/useDraft';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import { getPendingChat, setPendingChatDraft } from '@/sync/newSession/pendingChats';
import { saveSessionDraft } from '@/sync/ops/sessionDraft';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { sessionOf } from '@/sync/storage/sessionOf';
import { ownEntry } from '@/utils/values/ownEntry';
import { handedOverText } from './handedOverText';
import type { ComposerHandle } from './sendComposed';

interface ChatComposerProps extends Omit<AgentInputProps, 'ref' | 'sessionId' | 'initialValue' | 'onChangeText'> {
    /** The session whose draft the composer keeps. Null while a pending chat has no session. */
    sessionId: string | null;
    pendingChatId: string | null;
    /** Only read when the composer is first shown. */
    focusOnMount: boolean;
    composerHandleRef: Ref<ComposerHandle>;
}

const storedDraft = (sessionId: string) => sessionOf(sessionId)?.draft ?? '';
const chatDraft = (id: string | null) => getPendingChat(id ?? '')?.draft ?? '';

/** The composer with a session's draft in it. */
export const ChatComposer = memo(
    ({ sessionId, pendingChatId, focusOnMount, composerHandleRef, ...rest }: ChatComposerProps) => {
        const input = useRef<MultiTextInputHandle>(null);
        const [stored] = useState(() => (sessionId ? storedDraft(sessionId) : null));
        const [initialValue] = useState(() => stored ?? chatDraft(pendingChatId));
        const [wantsFocus] = useState(focusOnMount);

        const getMessage = () => input.current?.getText() ?? '';
        const setMessage = (message: string) =>
            input.current?.setTextAndSelection(message, { start: message.length, end: message.length });
        // This effect has to run before the one in `useDraft`, which would save the field's text over the messages that
        // could not be sent.
        const hadSession = useRef(sessionId !== null);
        useLayoutEffect(() => {
            if (hadSession.current || !sessionId) return;
            hadSession.current = true;
            const [draft, typed] = [storedDraft(sessionId), getMessage()];
            const whole = draft ? handedOverText(draft, chatDraft(pendingChatId), typed) : typed;
            if (whole === typed) return;
            setMessage(whole);
            saveSessionDraft(sessionId, whole);
        });
        // The store cannot hold the draft of a session that it does not have yet. What is typed until then is saved
        // when the session arrives.
        const isStored = useStorage((state) => ownEntry(state.sessions, sessionId ?? '') !== undefined);
        const { textChanged, clearDraft } = useDraft(isStored ? sessionId : null, stored ?? '', getMessage, setMessage);

        // biome-ignore lint/correctness/useExhaustiveDependencies: a send knows by the handle whether the composer is still its session's
        useImperativeHandle(
            composerHandleRef,
            () => ({
                getMessage,
                setMessage,
                clearMessage: () => {
                    clearDraft();
                    setMessage('');
                },
                moveCaretToEnd: () => input.current?.moveCaretToEnd(),
            }),
            [sessionId],
        );
        useLayoutEffect(() => (wantsFocus ? claimComposerFocus(input, { caretToEnd: true }) : undefined), [wantsFocus]);
        useLayoutEffect(() => (takeTyping(sessionId) ? claimComposerFocus(input) : undefined), [sessionId]);

        return (
            <AgentInput
                {...rest}
                ref={input}
                sessionId={sessionId ?? undefined}
                initialValue={initialValue}
                onChangeText={(typed) => {
                    textChanged(typed);
                    if (pendingChatId) setPendingChatDraft(pendingChatId, typed);
                }}
            />
        );
    },
);
