/*
 * Draws the content of a suggestion row, either a command with its description or a file or folder
 * with its path. Both components only draw: they hold no state and handle no press. They share the
 * `row` style, so both kinds have the same height.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { StartCutText } from '@/components/kit/StartCutText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { FileEntry } from '@/sync/suggestions/fileEntries';
import type { CommandEntry } from '@/sync/suggestions/suggestionCommands';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';

/**
 * A list that scrolls by row height, as `AgentInputAutocomplete` does with `itemHeight`, needs
 * this same figure. With another one, the rows would not fit their slots.
 */
export const SUGGESTION_ROW_HEIGHT = 48;

/**
 * `command` is expected without its slash, which is added here. The command takes the width it
 * needs and the description gets what is left.
 */
export function CommandSuggestion({ command, description }: CommandEntry) {
    return (
        <View style={styles.row}>
            <Text numberOfLines={1} style={styles.command}>{`/${command}`}</Text>
            {description ? (
                <Text numberOfLines={1} style={styles.description}>
                    {description}
                </Text>
            ) : null}
        </View>
    );
}

/**
 * `fileType` may be left out, and the entry is then drawn as a file.
 */
type FileProps = Pick<FileEntry, 'fileName' | 'filePath'> & Partial<Pick<FileEntry, 'fileType'>>;

/**
 * The two parts are joined with nothing between them, so a `filePath` that is not empty has to end
 * with its separator: `src/` and `app.ts` give `src/app.ts`.
 */
export function FileMentionSuggestion({ fileName, filePath, fileType = 'file' }: FileProps) {
    const isFolder = fileType === 'folder';
    return (
        <View style={styles.row}>
            <View style={styles.iconHolder}>
                <Icon name={isFolder ? 'folder' : 'document-text'} size={18} style={styles.icon} />
            </View>
            <StartCutText style={styles.path}>{markTurningSigns(filePath + fileName)}</StartCutText>
            <Text style={styles.kind}>
                {t(isFolder ? 'agentInput.suggestion.folderLabel' : 'agentInput.suggestion.fileLabel')}
            </Text>
        </View>
    );
}

/**
 * `path` takes all the free width, which keeps the kind labels at the right edge.
 */
const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', alignItems: 'center', height: SUGGESTION_ROW_HEIGHT, paddingHorizontal: 16 },
    command: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 14, color: theme.colors.text },
    description: { flex: 1, marginLeft: 12, fontSize: 13, color: theme.colors.textSecondary },
    iconHolder: {
        width: 32,
        height: 32,
        marginRight: 12,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 16,
        backgroundColor: theme.colors.surfaceHigh,
    },
    icon: { color: theme.colors.textSecondary },
    path: { flex: 1, fontSize: 14, color: theme.colors.textSecondary },
    kind: { marginLeft: 8, fontSize: 12, color: theme.colors.textSecondary },
}));
