/*
 * Draws the full page of a shell call: a terminal block with command and output, and below it a
 * section with input where there is some. A call without a command shows its activity label
 * instead, with no `$` and no colours, since a label is not shell code.
 */
import { View } from 'react-native';
import { CodeView } from '@/components/diff/CodeView';
import { t } from '@/text/t';
import { ToolSectionView } from '../card/ToolSectionView';
import type { ToolFullViewProps } from '../card/toolViewProps';
import { getCommandFolder } from '../words/commandFolder';
import { getCommandNotes } from '../words/commandNotes';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { getShellControl, getTerminalToolCommand } from '../words/terminalCalls';
import { getToolActivityLabel } from '../words/toolLabels';
import { getTerminalToolResult } from '../words/toolResults';
import { CommandView } from './CommandView';

const column = { gap: 6 };

/** The page of every call that runs or steers a shell. */
export function BashViewFull({ tool, metadata }: ToolFullViewProps) {
    const command = getTerminalToolCommand(tool);
    const chars = getShellControl(tool)?.chars;
    // Without a command this is itself empty or undefined, and `notes` takes over that falsy
    // value.
    const isAsked = command && isAwaitingPermission(tool);
    // Missing parts are filtered out before joining, so a folder alone brings no blank line, and
    // with neither part the text is empty and the section stays away. `chars` goes before the
    // notes if both exist.
    const notes = isAsked && [getCommandFolder({ tool, metadata }), getCommandNotes(tool)].filter(Boolean).join('\n');
    const { stdout, stderr, error, note } = getTerminalToolResult(tool);
    return (
        <View style={column}>
            <CommandView
                command={command ?? getToolActivityLabel(tool)}
                prompt={command ? '$' : ''}
                commandLanguage={command ? 'bash' : null}
                stdout={stdout}
                stderr={stderr}
                note={note}
                error={tool.state === 'error' ? error || t('tools.fullView.error') : undefined}
                hideEmptyOutput={tool.state === 'running'}
                fullWidth
                syntaxHighlighting
            />
            {chars || notes ? (
                <ToolSectionView title={t('toolView.input')}>
                    <CodeView code={chars || notes || ''} />
                </ToolSectionView>
            ) : null}
        </View>
    );
}
