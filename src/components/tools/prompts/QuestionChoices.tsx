/*
 * Draws one question with its options, as radio buttons or, if several may be chosen, as
 * checkboxes. It holds no state: the chosen positions come in from the form, and a press goes back
 * out as the position of the option. What that press does to the choice is decided by `choose`, so
 * the same code serves both kinds of question.
 */
import { use } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { PiecewiseText, SelectableTexts } from '@/components/kit/PiecewiseText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { selectingHold } from '@/platform/input/selectingHold';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { Stepwise } from '../card/Stepwise';
import { oneLine } from '../words/oneLine';
import type { FormOption, FormQuestion } from './formQuestions';

interface Props {
    question: FormQuestion;
    /**
     * Indexes into `question.options`, in the order of choosing. A question that was never touched
     * has `undefined`, one that was deselected again has an empty list, and both show no mark.
     */
    chosen: readonly number[] | undefined;
    disabled: boolean;
    /**
     * Called for a chosen option too. With several choices allowed, pressing 2 while `[2, 0]` is
     * chosen leaves `[0]`; with a single choice, pressing the chosen option again keeps it.
     */
    onChoose: (position: number) => void;
}

/**
 * The role of the group and the roles of its options both follow `multiSelect` and have to agree,
 * or a screen reader would announce the wrong kind of choice. A `multiSelect` that is null or
 * missing means a single choice.
 */
export function QuestionChoices({
    question: { header, question, options, multiSelect },
    chosen,
    disabled,
    onChoose,
}: Props) {
    return (
        <View style={styles.question}>
            {header ? <Text style={styles.chip}>{oneLine(header)}</Text> : null}
            <PiecewiseText text={markTurningSigns(question)} style={styles.text} />
            <View role={multiSelect ? 'group' : 'radiogroup'} aria-label={oneLine(question)} style={styles.options}>
                <Stepwise items={options} step={20}>
                    {(option, position) => (
                        <Option
                            option={option}
                            isOneOfMany={!!multiSelect}
                            isChosen={!!chosen?.includes(position)}
                            disabled={disabled}
                            onPress={() => onChoose(position)}
                        />
                    )}
                </Stepwise>
            </View>
        </View>
    );
}

interface OptionProps {
    option: FormOption;
    /**
     * True if several options can be chosen together, which makes this a checkbox and not a radio
     * button.
     */
    isOneOfMany: boolean;
    isChosen: boolean;
    disabled: boolean;
    onPress: () => void;
}

/**
 * The props of `selectingHold` are added only where `SelectableTexts` is on. They are spread last,
 * so they win over props of the same name above them.
 */
function Option({ option, isOneOfMany, isChosen, disabled, onPress }: OptionProps) {
    // Rendered only while the option is chosen. The box around it has a fixed size and is always
    // there, so the words beside it do not move when the choice changes.
    const sign = isOneOfMany ? <Icon name="checkmark" size={14} style={styles.check} /> : <View style={styles.dot} />;
    return (
        <Pressable
            role={isOneOfMany ? 'checkbox' : 'radio'}
            aria-checked={isChosen}
            disabled={disabled}
            style={[styles.option, isChosen && styles.chosen, disabled && styles.disabled]}
            onPress={onPress}
            {...(use(SelectableTexts) && selectingHold)}
        >
            <View
                style={[
                    styles.mark,
                    !isOneOfMany && styles.round,
                    isChosen && styles.chosenMark,
                    isChosen && isOneOfMany && styles.filled,
                ]}
            >
                {isChosen ? sign : null}
            </View>
            <View style={styles.words}>
                <PiecewiseText text={markTurningSigns(option.label)} style={styles.label} />
                {option.description ? (
                    <PiecewiseText text={markTurningSigns(option.description)} style={styles.description} />
                ) : null}
            </View>
        </Pressable>
    );
}

/**
 * The round shapes use half of their size as radius: 10 for the mark of 20, 5 for the dot of 10.
 * `chosen` and `chosenMark` replace a border colour set by `option` and `mark`, so they must come
 * later in the style arrays.
 */
const styles = StyleSheet.create((theme) => ({
    question: { gap: 8 },
    chip: {
        ...Typography.default('semiBold'),
        alignSelf: 'flex-start',
        paddingHorizontal: 8,
        paddingVertical: 3,
        borderRadius: 4,
        fontSize: 12,
        textTransform: 'uppercase',
        color: theme.colors.textSecondary,
        backgroundColor: theme.colors.surfaceHighest,
    },
    text: { ...Typography.default('semiBold'), fontSize: 15, lineHeight: 21, color: theme.colors.text },
    options: { gap: 4 },
    option: {
        minHeight: 44,
        flexDirection: 'row',
        gap: 10,
        padding: 11,
        borderRadius: 8,
        borderWidth: 1,
        borderColor: theme.colors.divider,
    },
    chosen: { borderColor: theme.colors.radio.active, backgroundColor: theme.colors.surfaceHighest },
    disabled: { opacity: 0.6 },
    mark: {
        width: 20,
        height: 20,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 4,
        borderWidth: 2,
        borderColor: theme.colors.textSecondary,
    },
    round: { borderRadius: 10 },
    chosenMark: { borderColor: theme.colors.radio.active },
    filled: { backgroundColor: theme.colors.radio.active },
    dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: theme.colors.radio.dot },
    check: { color: '#FFFFFF' },
    words: { flex: 1, gap: 2 },
    label: { ...Typography.default('semiBold'), fontSize: 14, lineHeight: 20, color: theme.colors.text },
    description: { ...Typography.default(), fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
}));
