/*
 * Draws one question of an agent's form from a draft that the parent holds. A tap on a choice or a
 * change of the text builds a new draft from the current one and hands it to `onChange` with the
 * question's id; the result shows only once it comes back as a prop. The agent's texts go through
 * `markTurningSigns` for display, while the draft keeps the labels as they came.
 */
import { memo } from 'react';
import { Pressable, TextInput, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useDialogFocus } from '@/modal/useDialogFocus';
import { type AnswerDraft, isQuestionAnswered, toggleOption } from '@/sync/agents/agentQuestions';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import type { AgentQuestion } from '@/wire/agentState';
import { barStyles } from '../bars/barStyles';

interface Props {
    question: AgentQuestion;
    draft: AnswerDraft;
    disabled: boolean;
    /**
     * Matters only if the question has a text field, since the focus goes to that field.
     */
    takesFocus: boolean;
    /**
     * Receives the whole new draft of the question, not just the part that changed.
     */
    onChange: (questionId: string, draft: AnswerDraft) => void;
}

/** One question of a form: its choices, and a field for an answer of one's own. */
export const QuestionFields = memo(({ question, draft, disabled, takesFocus, onChange }: Props) => {
    // The placeholder's colour is a prop of the field and not part of its style, so it is read
    // from the theme through the hook.
    const { placeholder } = useUnistyles().theme.colors.input;
    const field = useDialogFocus(takesFocus);
    // `allowCustom` hides the text field only when it is exactly `false`, so a question that
    // leaves it out still has one. `multiSelect` left out counts as a single choice.
    const { id, header, options, multiSelect, allowCustom } = question;
    return (
        <View style={styles.question}>
            <View style={barStyles.row}>
                {header ? <Text style={styles.chip}>{markTurningSigns(header)}</Text> : null}
                {isQuestionAnswered(question, draft) ? null : <View style={styles.open} />}
            </View>
            <Text style={styles.asked}>{markTurningSigns(question.question)}</Text>
            {multiSelect ? <Text style={barStyles.small}>{t('agentQuestion.chooseMultiple')}</Text> : null}
            {options.map(({ label, description }, place) => {
                // A choice is known by its label alone. Two options with the same label are
                // therefore ticked and cleared together, although each has a key of its own.
                const isChosen = draft.options.includes(label);
                // The plain `label` has to go into the draft, not the marked text on the screen,
                // because `isChosen` looks for the plain one.
                return (
                    <Pressable
                        // biome-ignore lint/suspicious/noArrayIndexKey: an agent may give two options the same label
                        key={place}
                        role="checkbox"
                        aria-checked={isChosen}
                        disabled={disabled}
                        style={[styles.frame, barStyles.row, isChosen && styles.chosen]}
                        onPress={() => onChange(id, toggleOption(draft, label, multiSelect === true))}
                    >
                        <View style={[styles.box, isChosen && styles.ticked]}>
                            {isChosen ? <Icon name="checkmark" size={16} style={styles.tick} /> : null}
                        </View>
                        <View style={barStyles.wide}>
                            <Text style={styles.option}>{markTurningSigns(label)}</Text>
                            {description ? <Text style={barStyles.small}>{markTurningSigns(description)}</Text> : null}
                        </View>
                    </Pressable>
                );
            })}
            {allowCustom === false ? null : (
                <>
                    <Text style={barStyles.small}>{t('agentQuestion.ownAnswer')}</Text>
                    <TextInput
                        disableFullscreenUI
                        aria-label={t('agentQuestion.ownAnswer')}
                        multiline
                        ref={field}
                        editable={!disabled}
                        placeholder={t('agentQuestion.ownAnswerPlaceholder')}
                        placeholderTextColor={placeholder}
                        value={draft.custom}
                        style={[styles.frame, styles.field]}
                        onChangeText={(custom) => onChange(id, { ...draft, custom })}
                    />
                </>
            )}
        </View>
    );
});

/**
 * `frame` serves both the choices and the text field. `chosen` and `ticked` change only colours,
 * so a tap does not shift the layout, and they have to come after `frame` and `box` in the style
 * arrays to win. `open` is the dot of an unanswered question, and `chip` may shrink so that a long
 * header leaves room for it.
 */
const styles = StyleSheet.create((theme) => ({
    question: { gap: 8, marginBottom: 28 },
    chip: {
        ...Typography.default('semiBold'),
        flexShrink: 1,
        paddingHorizontal: 8,
        paddingVertical: 3,
        borderRadius: 6,
        fontSize: 11,
        textTransform: 'uppercase',
        color: theme.colors.textSecondary,
        backgroundColor: theme.colors.surfaceHighest,
    },
    open: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#FF9500' },
    asked: { ...Typography.default('semiBold'), fontSize: 17, lineHeight: 23, color: theme.colors.text },
    frame: {
        minHeight: 48,
        padding: 12,
        borderRadius: 12,
        borderWidth: 1,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surfaceHigh,
    },
    chosen: { borderColor: theme.colors.textLink },
    box: {
        width: 22,
        height: 22,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 6,
        borderWidth: 1.5,
        borderColor: theme.colors.textSecondary,
    },
    ticked: { borderColor: theme.colors.textLink, backgroundColor: theme.colors.textLink },
    tick: { color: '#FFFFFF' },
    option: { ...Typography.default('semiBold'), fontSize: 15, color: theme.colors.text },
    field: { ...Typography.default(), fontSize: 15, textAlignVertical: 'top', color: theme.colors.text },
}));
