/*
 * Draws a command and below it stdout, stderr, error and note, in this order. Command and output
 * go through `terminalText`, which picks coloured or plain text, while error and note are plain in
 * either case. If there is nothing below the command, a fixed line says so, unless the caller has
 * turned that off.
 */
import { type StyleProp, type TextStyle, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { darkTheme } from '@/constants/theme';
import { commandText } from '@/platform/screen/commandText';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { withoutTerminalCodes } from '@/utils/strings/withoutTerminalCodes';
import { SyntaxText } from './SyntaxText';

interface Props {
    command: string;
    /** The sign before the command. An empty text leaves it out. */
    prompt?: string;
    stdout?: string;
    stderr?: string;
    error?: string;
    /** What there is to know beside the output. */
    note?: string;
    fullWidth?: boolean;
    /**
     * Leaves out the line that says the command completed without output. A caller needs this
     * while the call still runs, or where it does not pass the output on.
     */
    hideEmptyOutput?: boolean;
    /** Also lets command and output be selected. */
    syntaxHighlighting?: boolean;
    /** Null leaves the command uncoloured. */
    commandLanguage?: string | null;
}

/** A command and what it printed, on a block that is dark in both themes. */
export function CommandView(props: Props) {
    // Defaults replace only undefined, so an empty `prompt` and a null `commandLanguage` come
    // through and keep their own meaning.
    const { command, prompt = '$', stdout, stderr, error, note, commandLanguage = 'bash', syntaxHighlighting } = props;
    const terminalText = (text: string, language: string | null, style: StyleProp<TextStyle>) =>
        syntaxHighlighting ? (
            <SyntaxText code={text} language={language} colors={darkTheme.colors.diff.syntax} style={style} />
        ) : (
            <PiecewiseText text={text} style={style} />
        );
    // Terminal codes go first, so that the marking works on the text that is really drawn.
    const printed = (text: string) => markTurningSigns(withoutTerminalCodes(text));
    // Output of nothing but white space draws no element, which would otherwise add an empty row
    // and its gap to the block.
    const output = (text: string | undefined, style: StyleProp<TextStyle>) =>
        text && /\S/.test(text) ? terminalText(printed(text), 'shell-session', [styles.output, style]) : null;
    // This looks at the texts as given, so a lone line break in stdout counts as output and the
    // fixed line does not appear.
    const isSilent = !stdout && !stderr && !error && !note && !props.hideEmptyOutput;
    // The prompt is a text of its own beside the command, so a command that wraps continues under
    // its own beginning and not under the `$`.
    return (
        <View testID="terminal" style={[styles.block, props.fullWidth && styles.fullWidth]}>
            <View style={styles.firstLine}>
                {prompt ? <Text style={[styles.command, styles.prompt]}>{`${prompt}\u00A0`}</Text> : null}
                <View style={styles.rest}>
                    {terminalText(commandText(markTurningSigns(command)), commandLanguage, styles.command)}
                </View>
            </View>
            {output(stdout, styles.stdout)}
            {output(stderr, styles.stderr)}
            {error ? <PiecewiseText text={printed(error)} style={[styles.output, styles.error]} /> : null}
            {note ? <PiecewiseText text={markTurningSigns(note)} style={[styles.output, styles.note]} /> : null}
            {isSilent ? <Text style={[styles.output, styles.silent]}>[Command completed with no output]</Text> : null}
        </View>
    );
}

/**
 * `minWidth: 0` lets a long command shrink to the room beside the prompt and wrap there.
 * `writingDirection` keeps a command left to right whatever letters it begins with. `stdout` and
 * `stderr` hold only a colour and rely on `output` for the font.
 */
const styles = StyleSheet.create((theme) => ({
    block: { gap: 8, padding: 14, borderRadius: 10, backgroundColor: theme.colors.terminal.background },
    fullWidth: { width: '100%' },
    firstLine: { flexDirection: 'row' },
    rest: { flex: 1, minWidth: 0 },
    command: {
        ...Typography.mono(),
        fontSize: 14,
        lineHeight: 20,
        color: theme.colors.terminal.command,
        writingDirection: 'ltr',
    },
    prompt: { ...Typography.mono('semiBold'), color: theme.colors.terminal.prompt },
    output: { ...Typography.mono(), fontSize: 13, lineHeight: 18 },
    stdout: { color: theme.colors.terminal.stdout },
    stderr: { color: theme.colors.terminal.stderr },
    error: { color: theme.colors.terminal.error },
    note: { ...Typography.mono('italic'), color: theme.colors.terminal.stdout },
    silent: { ...Typography.mono('italic'), color: theme.colors.terminal.emptyOutput },
}));
