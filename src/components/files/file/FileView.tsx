/*
 * Shows one file below a bar with its icon and path, either as a diff or as text. Its only state
 * is the last tab pressed, stored with the content, diff and line it was pressed for. Each render
 * tests whether that choice still holds, otherwise picks a tab anew, and from the tab and the
 * content picks the body.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { FileIcon } from '@/components/diff/FileIcon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { FileAddress } from '@/sync/files/fileAddress';
import { languageOfFile } from '@/sync/files/fileKinds';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { DiffDisplay } from './DiffDisplay';
import { FileContent } from './FileContent';
import { type FileTab, FileTabs } from './FileTabs';

interface FileViewProps extends FileAddress {
    fileName: string;
    content: string;
    diff: string | null;
    /** The content is only the start of the file, and the rest is on its way. */
    isComing: boolean;
}

export function FileView({ path, line, column, fileName, content, diff, isComing }: FileViewProps) {
    // The chosen tab counts only for the same content, diff and line. So it stays when a load finds nothing new, and
    // when the rest of a long file arrives.
    const [choice, setChoice] = useState<{ tab: FileTab } & Pick<FileViewProps, 'content' | 'diff' | 'line'>>();
    // A choice made at content 'ab' holds when 'abc' arrives, but not for 'xab', nor once the diff
    // or the line differs.
    const holds = choice && choice.diff === diff && choice.line === line && content.startsWith(choice.content);
    // Without a valid choice the diff comes first, unless there is none or the address names a
    // line, which is a place in the text.
    const tab = holds ? choice.tab : diff && line === null ? 'diff' : 'file';

    let body = <Text style={styles.empty}>{t('files.fileEmpty')}</Text>;
    if (tab === 'diff' && diff) body = <DiffDisplay diff={diff} />;
    else if (content) {
        // Besides being shown below the lines, a `rest` that is not null keeps a Markdown file in
        // the window of unbroken lines until the whole content is there.
        const rest = isComing ? t('files.loadingFile', { fileName: markTurningSigns(fileName) }) : null;
        body = <FileContent content={content} language={languageOfFile(path)} line={line} rest={rest} />;
    }
    return (
        <>
            <View style={styles.pathBar}>
                <FileIcon fileName={fileName} size={20} />
                <Text selectable numberOfLines={8} style={styles.path}>
                    {[markTurningSigns(path), line, column].filter((part) => part !== null).join(':')}
                </Text>
            </View>
            {diff ? <FileTabs chosen={tab} onChoose={(next) => setChoice({ tab: next, content, diff, line })} /> : null}
            <View style={styles.body}>{body}</View>
        </>
    );
}

const styles = StyleSheet.create((theme) => ({
    pathBar: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 16, paddingVertical: 12 },
    path: {
        ...Typography.mono(),
        flex: 1,
        minWidth: 0,
        fontSize: 13,
        lineHeight: 18,
        color: theme.colors.textSecondary,
    },
    body: {
        flex: 1,
        borderTopWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
    },
    empty: { padding: 16, fontSize: 16, fontStyle: 'italic', color: theme.colors.textSecondary },
}));
