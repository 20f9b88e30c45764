/*
 * Draws a call that makes several replacements in one file, once for its card and once for its
 * page. Both views turn the raw input into a list through readEdits. The card passes that list
 * whole to ReplacementList, while the page goes through it in steps and gives each replacement a
 * numbered heading and a diff of its own. Input that yields no replacements ends in
 * InputWhileAsking in both.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { Stepwise } from '../card/Stepwise';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { MultiEditInputSchema } from '../words/toolSchemas';
import { asPieces, type Replacement } from './editSources';
import { ReplaceAllBadge } from './ReplaceAllBadge';
import { ReplacementList } from './ReplacementList';
import { DIFFS_AT_ONCE, ToolDiffView } from './ToolDiffView';

function readEdits(tool: ToolCall): Replacement[] {
    // Input that fails the schema has no `data`, so it reads as an empty object and gives no edits
    // instead of throwing.
    const { edits = [], file_path } = MultiEditInputSchema.safeParse(tool.input).data ?? {};
    // The path stands once in the input, beside the edits, so each replacement gets a copy of it.
    return edits.map(({ old_string, new_string, replace_all }) => ({
        oldText: old_string,
        newText: new_string,
        fileName: file_path,
        replacesAll: replace_all,
    }));
}

export function MultiEditView({ tool }: ToolViewProps) {
    const edits = readEdits(tool);
    const section = edits.length > 0 && (
        <ToolSectionView fullWidth>
            <ReplacementList edits={edits} />
        </ToolSectionView>
    );
    // The edits share one path, so the first speaks for them all. With no edits, `section` is
    // `false`, which React draws as nothing.
    return edits[0]?.fileName ? section : <InputWhileAsking tool={tool}>{section}</InputWhileAsking>;
}

export function MultiEditViewFull({ tool }: ToolViewProps) {
    const edits = readEdits(tool);
    if (edits.length === 0) return <InputWhileAsking tool={tool} />;
    // Positions count from 0 and headings from 1: of three edits, the first is headed with index 1
    // and total 3, and has no rule above it.
    return (
        <Stepwise items={edits} step={DIFFS_AT_ONCE}>
            {(edit, position) => (
                <View style={position > 0 && styles.afterRule}>
                    <View style={styles.heading}>
                        <Text style={styles.number}>
                            {t('tools.multiEdit.editNumber', { index: position + 1, total: edits.length })}
                        </Text>
                        {edit.replacesAll ? <ReplaceAllBadge /> : null}
                    </View>
                    <ToolSectionView fullWidth>
                        <ToolDiffView {...asPieces(edit)} fileName={edit.fileName} showLineNumbers />
                    </ToolSectionView>
                </View>
            )}
        </Stepwise>
    );
}

const styles = StyleSheet.create((theme) => ({
    afterRule: { marginTop: 16, paddingTop: 16, borderTopWidth: 1, borderTopColor: theme.colors.divider },
    heading: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 8 },
    number: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.text },
}));
