/*
 * Shows an agent's questions in a tool card, first as options to choose from, later as a list of
 * answers. Presses go through `choose` into a kept record; `submit` turns its choices into answers
 * and hands them to `sendAnswer`, while `useSentAnswer` tells how the sending stands. The record
 * holds the choices beside the sent answers, so a failed send brings the form back with its
 * choices in place.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useKept } from '@/hooks/useKept';
import { describeAnswer } from '@/sync/agents/agentQuestions';
import { sendAnswer } from '@/sync/ops/sentAnswers';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { Stepwise } from '../card/Stepwise';
import { ToolSectionView } from '../card/ToolSectionView';
import { oneLine } from '../words/oneLine';
import { AnswerNote } from './AnswerNote';
import {
    answersOf,
    choose,
    type FormAnswers,
    type FormChoices,
    type FormQuestion,
    isFormComplete,
} from './formQuestions';
import { QuestionChoices } from './QuestionChoices';
import { useSentAnswer } from './useSentAnswer';

interface Props {
    sessionId: string;
    /**
     * The call that asks. The choices are kept outside the card, since the list unmounts a card that is scrolled away.
     */
    callId: string;
    /**
     * Used to send the answer and to follow it on its way, but not part of the key of the kept
     * choices. If the same call asks the same questions under a new request id, the choices are
     * still there.
     */
    requestId: string;
    questions: readonly FormQuestion[];
    /** `decided` does not mean that the answers are known. */
    state: 'open' | 'decided' | 'refused';
    /** The answers as the agent's record has them. */
    answers?: FormAnswers;
    send: (answers: FormAnswers) => Promise<void>;
}

/**
 * Choosing an option writes a record without `sent`, so answers from an earlier attempt do not
 * outlive a change of the choices.
 */
interface Filled {
    choices: FormChoices;
    /** The answers that were given here, unless sending them has failed. */
    sent?: FormAnswers;
}

/**
 * One object for all forms without choices. Its map stays empty because `choose` copies a map
 * before it sets an entry.
 */
const UNFILLED: Filled = { choices: new Map() };

export function InlineQuestionForm(props: Props) {
    const { sessionId, callId, requestId, questions, state, answers, send } = props;
    // The questions are part of the key: if the same call asks again with other options, the earlier choices no longer
    // fit.
    const key = JSON.stringify([sessionId, callId, questions]);
    const [{ choices, sent } = UNFILLED, change] = useKept<Filled>(key);
    const given = useSentAnswer(sessionId, requestId);
    const isOnItsWay = given?.state === 'sending';
    // Remembered answers count once the request is decided, or while they are being sent. After a
    // failure the state is still `open` but `isOnItsWay` is false, so the form returns. A refused
    // request shows answers only if the agent's record has them.
    const shown = answers ?? (state === 'decided' || (state === 'open' && isOnItsWay) ? sent : undefined);

    const submit = async () => {
        const chosen = answersOf(questions, choices);
        // Stored before sending starts, so that the answers can take the place of the form as soon
        // as they are reported to be on their way.
        change(() => ({ choices, sent: chosen }));
        // Works on the record held at that moment, not on the `choices` of this render, which may
        // be out of date after the wait.
        const forgetSent = () => change((held) => held && { choices: held.choices });
        let hasLeft = false;
        // `sendAnswer` decides when this runs, if at all. The flag is set before `send` is called,
        // so a send that fails halfway still counts as having left.
        const sendChosen = () => {
            hasLeft = true;
            return send(chosen);
        };
        try {
            const isOver = await sendAnswer({ sessionId, requestId, choice: 'answers', send: sendChosen });
            // Without a connection the answers had to wait, and another device was quicker.
            if (isOver && !hasLeft) forgetSent();
        } catch (error) {
            // If these answers stayed, a request that is decided later in another way would show
            // them as the ones that were given.
            forgetSent();
            console.error('Failed to submit question answer:', summarizeError(error));
        }
    };
    // Here neither the agent's record nor this device knows the answers, and disabled options
    // would look like a question that nobody answered. The return has to stay below the hooks,
    // which must run on each render.
    if (!shown && state === 'decided') return null;
    return (
        <ToolSectionView>
            {shown ? (
                <Answers questions={questions} answers={shown} />
            ) : (
                <Choices
                    questions={questions}
                    // Once the question takes no more answers, the choices are no longer shown: they were not sent, and
                    // would look like an answer.
                    choices={state === 'open' ? choices : UNFILLED.choices}
                    onChoose={(question, position) =>
                        change((held = UNFILLED) => ({ choices: choose(held.choices, question, position) }))
                    }
                    onSubmit={state === 'open' ? submit : undefined}
                />
            )}
            {state === 'open' ? <AnswerNote given={given} tellsSending style={styles.note} /> : null}
        </ToolSectionView>
    );
}

interface ChoicesProps {
    questions: readonly FormQuestion[];
    choices: FormChoices;
    onChoose: (question: FormQuestion, position: number) => void;
    /** Without it the options are disabled. */
    onSubmit?: () => void;
}

function Choices({ questions, choices, onChoose, onSubmit }: ChoicesProps) {
    // A required question whose options were all deselected has an empty list, which counts as
    // unanswered again.
    const isComplete = isFormComplete(questions, choices);
    return (
        <View style={styles.form}>
            <Stepwise items={questions} step={5}>
                {(question) => (
                    <QuestionChoices
                        question={question}
                        chosen={choices.get(question.id)}
                        disabled={!onSubmit}
                        onChoose={(position) => onChoose(question, position)}
                    />
                )}
            </Stepwise>
            {onSubmit ? <SendAnswer isComplete={isComplete} onPress={onSubmit} /> : null}
        </View>
    );
}

/**
 * The button can be pressed only if the form is complete and `useDecision` no longer calls it new.
 * Its look follows `isComplete` alone, so a complete form can look ready while presses are still
 * ignored.
 */
function SendAnswer({ isComplete, onPress }: { isComplete: boolean; onPress: () => void }) {
    const { isNew, whenMeant } = useDecision('answer');
    return (
        <Pressable
            role="button"
            disabled={!isComplete || isNew}
            style={({ pressed }) => [
                styles.submit,
                isComplete ? styles.ready : styles.waiting,
                pressed && styles.pressed,
            ]}
            onPress={whenMeant(onPress)}
        >
            <Text style={styles.submitLabel}>{t('tools.askUserQuestion.submit')}</Text>
        </Pressable>
    );
}

/**
 * An optional question may have been left out of the answers. It keeps its line here, described
 * from an empty list.
 */
function Answers({ questions, answers }: { questions: readonly FormQuestion[]; answers: FormAnswers }) {
    return (
        <View style={styles.answers}>
            <Stepwise items={questions} step={50}>
                {({ id, header }) => (
                    <Text style={styles.answer}>
                        <Text style={styles.answered}>{`${oneLine(header)}: `}</Text>
                        {describeAnswer({ options: answers.get(id) ?? [] })}
                    </Text>
                )}
            </Stepwise>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    form: { gap: 16 },
    submit: {
        minHeight: 44,
        alignSelf: 'flex-end',
        justifyContent: 'center',
        paddingHorizontal: 20,
        borderRadius: 8,
        borderWidth: 1,
        backgroundColor: theme.colors.surface,
    },
    ready: { borderColor: theme.colors.radio.active },
    waiting: { borderColor: theme.colors.divider, opacity: 0.5 },
    pressed: { opacity: 0.7 },
    submitLabel: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.text },
    note: { marginTop: 8 },
    answers: { gap: 6 },
    answer: { fontSize: 14, lineHeight: 20, color: theme.colors.text },
    answered: { ...Typography.default('semiBold'), color: theme.colors.textSecondary },
}));
