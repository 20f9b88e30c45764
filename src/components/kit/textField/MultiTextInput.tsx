import { memo, type Ref, useImperativeHandle, useLayoutEffect, useReducer, useRef, useState } from 'react';
import { TextInput, type TextInputProps, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { growField } from '@/platform/input/fieldGrowth';
import { readTypedCaret, setFieldSelection } from '@/platform/input/fieldSelection';
import { writeFieldText } from '@/platform/input/fieldText';
import { Text } from '../Text';
import { type KeyPress, readKeyPress } from './textFieldKeys';
import { MULTI_TEXT_INPUT_FONT_SIZE, MULTI_TEXT_INPUT_LINE_HEIGHT } from './textFieldMetrics';
import { type TextFieldListeners, TextFieldRecord, type TextSelection } from './textFieldRecord';

export interface MultiTextInputHandle {
    getText(): string;
    /** The listeners are called as if the text had been typed. */
    setTextAndSelection(text: string, selection: TextSelection): void;
    /** After this, what the user types goes on behind the text. */
    moveCaretToEnd(): void;
    focus(): void;
    blur(): void;
}

export interface MultiTextInputProps
    extends TextFieldListeners,
        Pick<TextInputProps, 'placeholder' | 'returnKeyType' | 'submitBehavior' | 'onSubmitEditing' | 'onBlur'> {
    ref?: Ref<MultiTextInputHandle>;
    /** What a screen reader calls the field. Without it, the placeholder. */
    'aria-label'?: string;
    /** Makes the field controlled: it always shows this text. */
    value?: string;
    /** The first text of an uncontrolled field. */
    defaultValue?: string;
    /** When false, the text stays visible but cannot be touched. */
    editable?: boolean;
    multiline?: boolean;
    /** The field grows with its text up to here, then it scrolls. */
    maxHeight?: number;
    lineHeight?: number;
    /** Return true to keep the key from doing what it does by itself. */
    onKeyPress?: (press: KeyPress) => boolean;
    paddingTop?: number;
    paddingBottom?: number;
    paddingLeft?: number;
    paddingRight?: number;
}

export const MultiTextInput = memo((props: MultiTextInputProps) => {
    const { ref, value, defaultValue = '', editable = true, multiline = true, placeholder, onKeyPress } = props;
    const { returnKeyType = 'default', submitBehavior = multiline ? 'newline' : 'blurAndSubmit' } = props;
    const { theme } = useUnistyles();
    const [record] = useState(() => new TextFieldRecord(defaultValue));
    const [ownText, setOwnText] = useState(defaultValue);
    const [, renderAgain] = useReducer((count: number) => count + 1, 0);
    const field = useRef<TextInput>(null);
    const latest = useRef(props);
    const text = value ?? ownText;
    // In a browser an uncontrolled field keeps its text itself: typing renders nothing, and the record alone follows.
    const writeText = value === undefined ? writeFieldText : null;

    useLayoutEffect(() => {
        latest.current = props;
        if (value !== undefined) record.rendered(value);
        else if (writeText && !editable) setOwnText(record.getText());
        if (!field.current) return;
        writeText?.(field.current, record.getText());
        growField(field.current);
        const selection = record.takePendingSelection();
        if (selection) setFieldSelection(field.current, selection);
    });

    // The owner keeps the handle: it stays the same for the life of the field.
    useImperativeHandle(
        ref,
        () => ({
            getText: () => record.getText(),
            setTextAndSelection: (newText, selection) => {
                if (latest.current.value === undefined) setOwnText(newText);
                renderAgain();
                record.replaced(newText, selection, latest.current);
            },
            moveCaretToEnd: () => {
                const selection = record.selectionAtEnd();
                if (selection && field.current) setFieldSelection(field.current, selection);
            },
            focus: () => field.current?.focus(),
            blur: () => field.current?.blur(),
        }),
        [record],
    );

    const appearance = [
        styles.text,
        multiline ? styles.severalLines : styles.oneLine,
        {
            maxHeight: props.maxHeight ?? 120,
            lineHeight: props.lineHeight ?? MULTI_TEXT_INPUT_LINE_HEIGHT,
            paddingTop: props.paddingTop ?? 0,
            paddingBottom: props.paddingBottom ?? 0,
            paddingLeft: props.paddingLeft ?? 0,
            paddingRight: props.paddingRight ?? 0,
        },
    ];

    if (!editable) {
        return (
            <View style={[styles.container, styles.untouchable]}>
                <Text style={[appearance, styles.readOnly, !text && styles.placeholder]}>
                    {text || placeholder || ' '}
                </Text>
            </View>
        );
    }
    return (
        <View style={styles.container}>
            <TextInput
                disableFullscreenUI
                ref={field}
                aria-label={props['aria-label'] ?? placeholder}
                style={appearance}
                value={writeText ? undefined : text}
                placeholder={placeholder}
                placeholderTextColor={theme.colors.input.placeholder}
                multiline={multiline}
                autoCapitalize="sentences"
                autoCorrect
                autoComplete="off"
                keyboardType="default"
                textContentType="none"
                underlineColorAndroid="transparent"
                returnKeyType={returnKeyType}
                submitBehavior={submitBehavior}
                onSubmitEditing={props.onSubmitEditing}
                // Only a phone's field may refuse a text. A browser's takes each one at once.
                onFocus={() => record.refusesFromNow(writeFieldText === null)}
                onBlur={(event) => {
                    record.refusesFromNow(false);
                    props.onBlur?.(event);
                }}
                onChangeText={(told) => {
                    growField(field.current);
                    const typed = record.readTyped(told);
                    if (value === undefined && !writeText) setOwnText(typed);
                    record.typed(typed, props, readTypedCaret(field.current));
                }}
                onSelectionChange={({ nativeEvent }) => {
                    if (nativeEvent.selection) record.selected(nativeEvent.selection, props);
                }}
                onKeyPress={
                    onKeyPress &&
                    ((event) => {
                        const press = readKeyPress(event.nativeEvent);
                        if (press && onKeyPress(press)) event.preventDefault();
                    })
                }
            />
        </View>
    );
});
MultiTextInput.displayName = 'MultiTextInput';

const styles = StyleSheet.create((theme) => ({
    container: { width: '100%' },
    untouchable: { pointerEvents: 'none' },
    text: {
        ...Typography.default(),
        width: '100%',
        fontSize: MULTI_TEXT_INPUT_FONT_SIZE,
        color: theme.colors.input.text,
        // By default a browser's field does not grow with its text, and draws a focus ring inside the box that its
        // owner draws.
        _web: { fieldSizing: 'content', outlineStyle: 'none' },
    },
    severalLines: { textAlignVertical: 'top' },
    oneLine: { textAlignVertical: 'center' },
    readOnly: { opacity: 0.58, overflow: 'hidden' },
    placeholder: { color: theme.colors.input.placeholder },
}));
