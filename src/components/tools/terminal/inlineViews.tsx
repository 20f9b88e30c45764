/*
 * Draws the body of a shell call's card for three shapes of input. Two of the views end in
 * `CommandSection`, which shows the command and, after a failure, the error, but not the output. A
 * parsed read or write of a file gets a line with an icon instead, and the third view shows the
 * command as code with its folder and description below.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { CodeView } from '@/components/diff/CodeView';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { drawTabs } from '@/platform/screen/drawnTabs';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { stringifyToolCommand } from '@/sync/transcript/reducer/events';
import { t } from '@/text/t';
import { fieldsOf } from '@/utils/values/fields';
import { InputSection, InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { readCommandTitle } from '../words/commandTitle';
import { firstOf, nonEmptyText, textOf } from '../words/inputValues';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { resolvePath } from '../words/resolvePath';
import { getParsedCommandIcon } from '../words/toolGlyphs';
import { CommandView } from './CommandView';

/** The views inside the cards of shell calls. They are seldom drawn, since a call with a command takes a row. */

function CommandSection({ tool, command = '' }: { tool: ToolCall; command?: string }) {
    // While permission is awaited, a call without a readable command shows its input, so that
    // there is something to judge the request by. In any other state the block is drawn with an
    // empty command.
    if (!command && isAwaitingPermission(tool)) return <InputSection input={tool.input} />;
    return (
        <ToolSectionView>
            <CommandView
                command={command}
                error={tool.state === 'error' ? textOf(tool.result) : undefined}
                hideEmptyOutput
            />
        </ToolSectionView>
    );
}

/**
 * If no text is found, the default in `CommandSection` makes the command empty, and the check
 * there takes over.
 */
export const BashView = ({ tool }: ToolViewProps) => (
    <CommandSection tool={tool} command={textOf(fieldsOf(tool.input).command)} />
);

export function CodexBashView({ tool, metadata }: ToolViewProps) {
    const input = fieldsOf(tool.input);
    // Only the first parsed step decides what the card shows, even if the command had several.
    const step = firstOf(input.parsed_cmd);
    // An empty text has to become undefined here, because the `??` below would keep an empty
    // string and never reach the raw command.
    const [name, cmd] = [nonEmptyText(step.name), nonEmptyText(step.cmd)];
    // The file line needs both a name and a step that reads or writes. A read step without a name,
    // for example, is shown as a command.
    if (!name || (step.type !== 'read' && step.type !== 'write')) {
        return <CommandSection tool={tool} command={cmd ?? stringifyToolCommand(input.command)} />;
    }
    // After the check above the type is either 'read' or 'write', so the second case needs no test
    // of its own.
    const action = step.type === 'read' ? 'tools.desc.readingFile' : 'tools.desc.writingFile';
    return (
        <ToolSectionView>
            <View style={styles.box}>
                <View style={styles.row}>
                    <Icon {...getParsedCommandIcon(step.type)} size={16} style={styles.icon} />
                    <Text style={styles.action}>{t(action, { file: resolvePath(name, metadata) })}</Text>
                </View>
                {cmd ? <Text style={[styles.note, styles.command]}>{drawTabs(cmd)}</Text> : null}
            </View>
        </ToolSectionView>
    );
}

export function GeminiExecuteView({ tool }: ToolViewProps) {
    const { command, cwd, description } = readCommandTitle(tool.input);
    // Without a command, folder and description are not drawn either; the view leaves the whole
    // call to its input.
    if (!command) return <InputWhileAsking tool={tool} />;
    // The second section is drawn only if it has a folder or a description to hold, so no empty
    // section appears under the code.
    return (
        <>
            <ToolSectionView fullWidth>
                <CodeView code={command} />
            </ToolSectionView>
            {cwd || description ? (
                <ToolSectionView>
                    {cwd ? <Text style={styles.note}>{`📁 ${cwd}`}</Text> : null}
                    {description ? <Text style={[styles.note, styles.description]}>{description}</Text> : null}
                </ToolSectionView>
            ) : null}
        </>
    );
}

/**
 * `command` and `description` set only a typeface. Size and colour come from `note`, which is why
 * they are listed after it wherever they are used.
 */
const styles = StyleSheet.create((theme) => ({
    box: { gap: 6, padding: 12, borderRadius: 8, backgroundColor: theme.colors.surfaceHigh },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    icon: { color: theme.colors.textSecondary },
    action: { flex: 1, fontSize: 14, color: theme.colors.text },
    note: { fontSize: 12, lineHeight: 18, color: theme.colors.textSecondary },
    command: Typography.mono(),
    description: Typography.default('italic'),
}));
