import { useRef, useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { describeAnswer } from '@/sync/agents/agentQuestions';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { Stepwise } from '../card/Stepwise';
import { ToolSectionView } from '../card/ToolSectionView';
import { oneLine } from '../words/oneLine';
import {
    answersOf,
    choose,
    type FormAnswers,
    type FormChoices,
    type FormQuestion,
    isFormComplete,
} from './formQuestions';
import { QuestionChoices } from './QuestionChoices';

interface Props {
    questions: readonly FormQuestion[];
    canInteract: boolean;
    /** Shown in place of the choices. */
    submittedAnswers?: FormAnswers;
    /** The answers show at once, and are taken back when this fails. */
    onSubmit: (answers: FormAnswers) => Promise<void>;
}

export function InlineQuestionForm(props: Props) {
    return (
        <ToolSectionView>
            <Form key={props.questions.map(({ id }) => id).join('\0')} {...props} />
        </ToolSectionView>
    );
}

function Form({ questions, canInteract, submittedAnswers, onSubmit }: Props) {
    const [choices, setChoices] = useState<FormChoices>(new Map());
    const [ownAnswers, setOwnAnswers] = useState<FormAnswers>();
    const isSubmitting = useRef(false);
    const shownAnswers = submittedAnswers ?? ownAnswers;
    if (shownAnswers) return <Answers questions={questions} answers={shownAnswers} />;

    const submit = async () => {
        if (isSubmitting.current) return;
        isSubmitting.current = true;
        const answers = answersOf(questions, choices);
        setOwnAnswers(answers);
        await onSubmit(answers).catch((error) => {
            setOwnAnswers(undefined);
            console.error('Failed to submit question answer:', summarizeError(error));
        });
        isSubmitting.current = false;
    };
    const isComplete = isFormComplete(questions, choices);
    return (
        <View style={styles.form}>
            <Stepwise items={questions} step={5}>
                {(question) => (
                    <QuestionChoices
                        question={question}
                        chosen={choices.get(question.id)}
                        disabled={!canInteract}
                        onChoose={(position) => setChoices((before) => choose(before, question, position))}
                    />
                )}
            </Stepwise>
            {canInteract ? (
                <Pressable
                    role="button"
                    disabled={!isComplete}
                    style={({ pressed }) => [
                        styles.submit,
                        isComplete ? styles.ready : styles.waiting,
                        pressed && styles.pressed,
                    ]}
                    onPress={submit}
                >
                    <Text style={styles.submitLabel}>{t('tools.askUserQuestion.submit')}</Text>
                </Pressable>
            ) : null}
        </View>
    );
}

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
    answers: { gap: 6 },
    answer: { fontSize: 14, lineHeight: 20, color: theme.colors.text },
    answered: { ...Typography.default('semiBold'), color: theme.colors.textSecondary },
}));
