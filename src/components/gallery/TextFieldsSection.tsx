/*
 * Shows the text field in five set-ups: one that reports its events, one of a single line, one
 * with a fixed value and two that cannot be edited. Only the first has state and a handle to its
 * field. Its button writes into the field through the handle, and the field's callbacks write the
 * line of text beside the button.
 */
import { type ReactNode, useRef, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Text } from '@/components/kit/Text';
import { MultiTextInput, type MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';

export function TextFieldsSection() {
    return (
        <View style={styles.list}>
            <ReportingField />
            <Box>
                <MultiTextInput aria-label="Title" defaultValue="One line" multiline={false} />
            </Box>
            <Box>
                <MultiTextInput aria-label="Fixed text" value="The owner keeps this text, whatever is typed" />
            </Box>
            <Box>
                <MultiTextInput editable={false} defaultValue="Read-only" />
            </Box>
            <Box>
                <MultiTextInput editable={false} placeholder="Read-only and empty" />
            </Box>
        </View>
    );
}

const Box = ({ children }: { children: ReactNode }) => <View style={styles.box}>{children}</View>;

/** Handles the Enter key itself, and shows the events that the field reports. */
function ReportingField() {
    const field = useRef<MultiTextInputHandle>(null);
    // Holds the last report, not the content of the field. The next event overwrites it.
    const [state, setState] = useState('');
    const fill = () => {
        // The caret goes to 5, right after "Hello". While the field is not mounted, the ref is
        // null and both calls do nothing.
        field.current?.setTextAndSelection('Hello world', { start: 5, end: 5 });
        field.current?.focus();
    };
    return (
        <>
            <Box>
                <MultiTextInput
                    ref={field}
                    placeholder="Message"
                    onStateChange={({ text, selection }) =>
                        setState(`${text.length} letters, caret at ${selection.start}`)
                    }
                    onKeyPress={({ key, shiftKey }) => {
                        // Shift+Enter and the other keys end here with false, and leave the report
                        // as it is.
                        if (key !== 'Enter' || shiftKey) return false;
                        // The text has to come from the handle, since the state has only a report.
                        // Nothing here empties the field afterwards.
                        setState(`Sent: ${field.current?.getText()}`);
                        return true;
                    }}
                />
            </Box>
            <View style={styles.row}>
                <RoundButton title="Fill" size="small" onPress={fill} />
                <Text style={styles.text}>{state}</Text>
            </View>
        </>
    );
}

const styles = StyleSheet.create((theme) => ({
    list: { gap: 12 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    box: { padding: 12, borderRadius: 14, backgroundColor: theme.colors.surface },
    text: { fontSize: 14, color: theme.colors.textSecondary },
}));
