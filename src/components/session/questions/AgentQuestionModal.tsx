/*
 * Shows an agent's questions in a full-screen list and sends the answers back. The drafts live in
 * the `answerDrafts` store under the session and form id, not in component state: an edit goes to
 * the store, returns through the subscription and reaches the question's fields as a prop.
 * Submitting builds answers from the drafts and closes the form on success, while a failure is
 * shown beside the button. Dismissing drops the drafts, closes the form and then tells the caller,
 * whereas closing alone leaves the drafts for the next opening.
 */
import { useState, useSyncExternalStore } from 'react';
import { FlatList, Modal as PlatformModal, Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useCover } from '@/components/kit/decision/useCover';
import { useDecision } from '@/components/kit/decision/useDecision';
import { layout } from '@/components/kit/dimensions/layout';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { AnswerNote } from '@/components/tools/prompts/AnswerNote';
import { useSentAnswer } from '@/components/tools/prompts/useSentAnswer';
import { Typography } from '@/constants/Typography';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { Modal } from '@/modal/Modal';
import { useSafeArea } from '@/platform/screen/safeArea';
import {
    type AnswerDraft,
    buildAnswers,
    canSubmit,
    EMPTY_DRAFT,
    hasAnswer,
    type PendingForm,
} from '@/sync/agents/agentQuestions';
import { sendAnswer } from '@/sync/ops/sentAnswers';
import { sessionAnswerQuestion } from '@/sync/ops/sessionCalls';
import { answerDrafts } from '@/sync/storage/answerDrafts';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { ownEntry } from '@/utils/values/ownEntry';
import { QuestionFields } from './QuestionFields';

interface Props {
    pending: PendingForm;
    sessionId: string;
    /**
     * Hides the form without touching the drafts. `dismiss` calls it too, just before `onDismiss`.
     */
    onClose: () => void;
    /** Tells the agent that no answer will come. */
    onDismiss: () => void;
}

/**
 * Takes the height that the header and a fixed submit button leave over, which keeps that button
 * at the bottom.
 */
const list = { flex: 1 };
const listContent = { paddingHorizontal: 20, paddingTop: 16 };
/** Takes the list's padding back for its footer, whose contents have margins of their own. */
const listEnd = { marginHorizontal: -20 };

/**
 * With less height than this above the keyboard, there is no room for a field above a fixed submit button. The button
 * then scrolls with the questions.
 */
const LOW = 320;

/** An agent's form on the whole screen. If the form or the app is closed, the answers so far are kept. */
export function AgentQuestionModal({ pending: { id, questions }, sessionId, onClose, onDismiss }: Props) {
    useCover();
    // React compares snapshots by identity, so `answerDrafts.of` has to return the same object
    // until a draft changes. A fresh object on each call would make this component render without
    // end.
    const drafts = useSyncExternalStore(answerDrafts.subscribe, () => answerDrafts.of(sessionId, id));
    const given = useSentAnswer(sessionId, id);
    const isSubmitting = given?.state === 'sending';
    const [failure, setFailure] = useState<string | null>(null);
    const { top, bottom } = useSafeArea();
    const keyboard = useKeyboardInset();
    const paddingBottom = bottom + keyboard + 12;
    // With a height of 700 and a keyboard of 400, 300 remain and the button scrolls with the list.
    // With a keyboard of 380, exactly 320 remain and it stays fixed.
    const isLow = useLayoutDimensions().height - keyboard < LOW;
    const isReady = canSubmit(questions, drafts) && !isSubmitting;

    // Kept apart from `isReady`: `isNew` disables both Submit and Cancel, but does not dim the
    // submit button.
    const { isNew, whenMeant } = useDecision(id);

    // Reads the store again instead of using `drafts` from the render. If two questions change
    // before the next render, the second call then already contains the first change and does not
    // overwrite it.
    const change = (questionId: string, draft: AnswerDraft) =>
        answerDrafts.keep(sessionId, id, { ...answerDrafts.of(sessionId, id), [questionId]: draft });
    const forget = () => answerDrafts.forget(sessionId, id);
    // `onClose` hangs on the success of `sessionAnswerQuestion`, so a rejected call leaves the
    // form open. A rejection that `sendAnswer` passes on ends in the `catch` and becomes the
    // message, which the next attempt clears first. Dropping the drafts is left to `sendAnswer`,
    // through `onDecided`.
    const submit = async () => {
        setFailure(null);
        // The form closes as soon as the computer has the answers, even if the agent state reports them later.
        const send = () => sessionAnswerQuestion(sessionId, id, buildAnswers(questions, drafts)).then(onClose);
        await sendAnswer({ sessionId, requestId: id, choice: 'answers', send, onDecided: forget }).catch(
            (error: unknown) => setFailure(errorMessage(error, t('agentQuestion.submitFailed'))),
        );
    };
    // Asks first only if there is an answer to lose. Declining returns before the drafts, the form
    // or the agent are touched.
    const dismiss = async () => {
        if (hasAnswer(drafts) && !(await confirmDismissal())) return;
        forget();
        onClose();
        onDismiss();
    };
    // One element for two places: the list's footer when the height is low, the end of the column
    // otherwise. The live region stays mounted while it is empty, because screen readers announce
    // changes in a region they already know.
    const ending = (
        <>
            {isSubmitting ? <AnswerNote given={given} coversStatus style={styles.note} /> : null}
            <LiveRegion>
                {failure ? (
                    <Text numberOfLines={4} style={styles.failure}>
                        {failure}
                    </Text>
                ) : null}
            </LiveRegion>
            <Pressable
                role="button"
                aria-label={t('agentQuestion.submit')}
                aria-busy={isSubmitting}
                disabled={!isReady || isNew}
                style={[styles.submit, !isReady && styles.dimmed]}
                onPress={whenMeant(submit)}
            >
                {isSubmitting ? (
                    <Spinner label={null} color="#FFFFFF" />
                ) : (
                    <Text style={styles.submitText}>{t('agentQuestion.submit')}</Text>
                )}
            </Pressable>
        </>
    );
    // Android's back button arrives at `onRequestClose` and keeps the drafts, unlike the header's
    // button, which runs `dismiss`. The inline `renderItem` makes the list draw changed drafts
    // although `questions` is the same array; one with a fixed identity would need `extraData`. A
    // first question with choices does not take the focus, so no keyboard opens over them.
    return (
        <PlatformModal
            visible
            aria-label={t('agentQuestion.title')}
            animationType="slide"
            statusBarTranslucent
            navigationBarTranslucent
            onRequestClose={onClose}
        >
            <View style={[styles.page, { paddingTop: top, paddingBottom }]}>
                <View style={styles.column}>
                    <View style={styles.header}>
                        <HeaderButton label={t('common.cancel')} disabled={isSubmitting || isNew} onPress={dismiss} />
                        <Text role="heading" style={styles.title}>
                            {t('agentQuestion.title')}
                        </Text>
                        <View style={styles.balance} />
                    </View>
                    <FlatList
                        data={questions}
                        keyExtractor={(_, place) => String(place)}
                        renderItem={({ item, index }) => (
                            <QuestionFields
                                question={item}
                                draft={ownEntry(drafts, item.id) ?? EMPTY_DRAFT}
                                disabled={isSubmitting}
                                takesFocus={index === 0 && item.options.length === 0}
                                onChange={change}
                            />
                        )}
                        ListFooterComponent={isLow ? ending : null}
                        ListFooterComponentStyle={listEnd}
                        keyboardShouldPersistTaps="handled"
                        // Otherwise Android takes the focus from a field that is clipped while it scrolls out of sight.
                        removeClippedSubviews={false}
                        style={list}
                        contentContainerStyle={listContent}
                    />
                    {isLow ? null : ending}
                </View>
            </View>
        </PlatformModal>
    );
}

/**
 * Uses the app's own `Modal`, not the platform's, which is imported here as `PlatformModal`.
 */
const confirmDismissal = () =>
    Modal.confirm(t('agentQuestion.dismissTitle'), t('agentQuestion.dismissMessage'), {
        cancelText: t('common.back'),
        confirmText: t('agentQuestion.dismiss'),
        destructive: true,
    });

/**
 * `note`, `failure` and `submit` each bring 20 of space at the sides. That equals the padding of
 * `listContent`, which `listEnd` cancels for the footer, so these values have to change together.
 * `balance` stands opposite the header's button to keep the title near the middle.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: {
        flex: 1,
        alignItems: 'center',
        // A modal is a window of its own, so it has to keep clear of the insets at the sides by itself.
        paddingLeft: rt.insets.left,
        paddingRight: rt.insets.right,
        backgroundColor: theme.colors.header.background,
    },
    column: { flex: 1, width: '100%', maxWidth: layout.maxWidth },
    header: { flexDirection: 'row', alignItems: 'center', minHeight: 56, paddingHorizontal: 16 },
    title: { ...Typography.default('semiBold'), flex: 1, fontSize: 17, textAlign: 'center', color: theme.colors.text },
    balance: { width: 60 },
    note: { paddingHorizontal: 20, paddingTop: 8 },
    failure: { paddingHorizontal: 20, paddingTop: 8, fontSize: 14, color: '#FF3B30' },
    submit: {
        alignItems: 'center',
        justifyContent: 'center',
        minHeight: 50,
        marginTop: 12,
        marginHorizontal: 20,
        borderRadius: 14,
        backgroundColor: theme.colors.textLink,
    },
    dimmed: { opacity: 0.4 },
    submitText: { ...Typography.default('semiBold'), fontSize: 16, color: '#FFFFFF' },
}));
