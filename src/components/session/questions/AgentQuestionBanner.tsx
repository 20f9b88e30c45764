/*
 * Shows one pending request of the agent as a banner. A form can be pressed to open its questions
 * in a modal; a request of an unsupported kind can only be dismissed. The list of requests comes
 * from the store, and the only state held here is the ID of the request whose form is open. That
 * ID is cleared when its request is gone, when the screen loses focus and when the form closes, so
 * a form never outlives its request.
 */
import { useFocusEffect } from 'expo-router';
import { type ReactNode, useCallback, useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { AnswerNote } from '@/components/tools/prompts/AnswerNote';
import { useSentAnswer } from '@/components/tools/prompts/useSentAnswer';
import { type PendingCommunication, shouldUseAgentQuestionFallback } from '@/sync/agents/agentQuestions';
import { sessionCancelCommunication } from '@/sync/ops/sessionCalls';
import { useSessionPendingCommunications } from '@/sync/storage/hooks/sessionHooks';
import { t } from '@/text/t';
import { barStyles, LONGEST_LINE } from '../bars/barStyles';
import { AgentQuestionModal } from './AgentQuestionModal';

/** The oldest of the agent's requests that no tool card can show. */
export function AgentQuestionBanner({ sessionId }: { sessionId: string }) {
    // All pending requests of the session, including those that the banner passes over.
    const open = useSessionPendingCommunications(sessionId);
    const [openId, setOpenId] = useState<string | null>(null);
    // State is set during rendering here, so React renders again at once, before a form without a
    // request could appear. The test for null keeps this from going round forever.
    if (openId !== null && !open.some(({ id }) => id === openId)) setOpenId(null);
    // The form closes when the session's screen is left. Over another session it would seem to belong to that one.
    useFocusEffect(useCallback(() => () => setOpenId(null), []));
    // Only the first match is shown; the next one follows when this one has left the list. The
    // early return has to stay below the hooks, which must run in the same order on every render.
    const pending = open.find(shouldUseAgentQuestionFallback);
    if (!pending) return null;
    // A failure needs no message: the banner simply stays for as long as the request does.
    const dismiss = () =>
        void sessionCancelCommunication(
            sessionId,
            pending.id,
            pending.kind === 'form' ? 'form' : pending.rawKind,
        ).catch(() => {});
    // The form opens only for the request that the banner shows. The key gives each request a
    // fresh form, so nothing typed for one carries over to another. Closing clears the ID only if
    // it is still the one this form was opened for, so a late close can't shut a newer form.
    return (
        <>
            <AgentQuestionBannerView
                pending={pending}
                sessionId={sessionId}
                onPress={() => setOpenId(pending.id)}
                onDismiss={dismiss}
            />
            {pending.kind === 'form' && pending.id === openId ? (
                <AgentQuestionModal
                    key={openId}
                    pending={pending}
                    sessionId={sessionId}
                    onClose={() => setOpenId((held) => (held === openId ? null : held))}
                    onDismiss={dismiss}
                />
            ) : null}
        </>
    );
}

interface BannerProps {
    pending: PendingCommunication;
    sessionId: string;
    onPress: () => void;
    onDismiss: () => void;
}

function AgentQuestionBannerView({ pending, sessionId, onPress, onDismiss }: BannerProps) {
    // Both hooks stand before the branch on the kind, because their order must not depend on the
    // request.
    const given = useSentAnswer(sessionId, pending.id);
    // These two guard only the dismiss button, which acts at once. Pressing a form's banner merely
    // opens the form and needs no such guard.
    const { isNew, whenMeant } = useDecision(pending.id);
    if (pending.kind === 'unsupported') {
        // The raw kind can have any length, so it is cut before it goes into the sentence. Words
        // cuts the finished sentence once more.
        const kind = pending.rawKind.slice(0, LONGEST_LINE);
        return (
            <View style={[barStyles.panel, barStyles.row, styles.banner]}>
                <Icon name="alert-circle-outline" size={22} style={barStyles.quiet} />
                <Words
                    title={pending.title || t('agentQuestion.unsupportedTitle')}
                    text={t('agentQuestion.unsupportedDescription', { kind })}
                />
                <Pressable role="button" disabled={isNew} style={styles.dismiss} onPress={whenMeant(onDismiss)}>
                    <Text style={barStyles.title}>{t('agentQuestion.dismiss')}</Text>
                </Pressable>
            </View>
        );
    }
    // The list may be empty: first is then undefined, and the banner shows the general title with
    // an empty text.
    const [first, ...others] = pending.questions;
    // A single question is shown itself. With three, the title is the header of the first and the
    // text counts the other two.
    const text =
        others.length > 0 ? t('agentQuestion.moreQuestions', { count: others.length }) : (first?.question ?? '');
    return (
        <Pressable
            role="button"
            style={({ pressed }) => [
                barStyles.panel,
                barStyles.row,
                styles.banner,
                styles.form,
                pressed && styles.pressed,
            ]}
            onPress={onPress}
        >
            <Icon name="help-circle-outline" size={22} style={styles.link} />
            <Words title={first?.header || t('agentQuestion.title')} text={text}>
                <AnswerNote given={given} tellsSending />
            </Words>
            <Icon name="chevron-forward" size={18} style={barStyles.quiet} />
        </Pressable>
    );
}

/**
 * The strings are cut before they reach Text, since numberOfLines limits only what is displayed
 * and not how much has to be laid out.
 */
function Words({ title, text, children }: { title: string; text: string; children?: ReactNode }) {
    return (
        <View style={barStyles.wide}>
            <Text numberOfLines={1} style={barStyles.title}>
                {title.slice(0, LONGEST_LINE)}
            </Text>
            <Text numberOfLines={2} style={barStyles.small}>
                {text.slice(0, LONGEST_LINE)}
            </Text>
            {children}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    banner: { borderWidth: 1, backgroundColor: theme.colors.surface },
    form: { borderColor: theme.colors.textLink },
    pressed: { opacity: 0.7 },
    link: { color: theme.colors.textLink },
    dismiss: { minWidth: 44, minHeight: 44, justifyContent: 'center' },
}));
