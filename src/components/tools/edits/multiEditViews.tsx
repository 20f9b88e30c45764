import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { Stepwise } from '../card/Stepwise';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { MultiEditInputSchema } from '../words/toolSchemas';
import { DIFFS_AT_ONCE, ToolDiffView } from './ToolDiffView';

export function MultiEditView({ tool }: ToolViewProps) {
    const { edits, file_path } = MultiEditInputSchema.safeParse(tool.input).data ?? {};
    if (!edits?.length) return <InputWhileAsking tool={tool} />;
    return (
        <ToolSectionView fullWidth>
            <View style={styles.edits}>
                <Stepwise items={edits} step={DIFFS_AT_ONCE}>
                    {(edit) => (
                        <ToolDiffView oldText={edit.old_string} newText={edit.new_string} fileName={file_path} />
                    )}
                </Stepwise>
            </View>
        </ToolSectionView>
    );
}

export function MultiEditViewFull({ tool }: ToolViewProps) {
    const { edits, file_path } = MultiEditInputSchema.safeParse(tool.input).data ?? {};
    if (!edits?.length) return <InputWhileAsking tool={tool} />;
    return (
        <Stepwise items={edits} step={DIFFS_AT_ONCE}>
            {(edit, position) => (
                <View style={position > 0 && styles.afterRule}>
                    <View style={styles.heading}>
                        <Text style={styles.number}>
                            {t('tools.multiEdit.editNumber', { index: position + 1, total: edits.length })}
                        </Text>
                        {edit.replace_all ? <Text style={styles.badge}>{t('tools.multiEdit.replaceAll')}</Text> : null}
                    </View>
                    <ToolSectionView fullWidth>
                        <ToolDiffView
                            oldText={edit.old_string}
                            newText={edit.new_string}
                            fileName={file_path}
                            showLineNumbers
                        />
                    </ToolSectionView>
                </View>
            )}
        </Stepwise>
    );
}

const styles = StyleSheet.create((theme) => ({
    edits: { gap: 8 },
    afterRule: { marginTop: 16, paddingTop: 16, borderTopWidth: 1, borderTopColor: theme.colors.divider },
    heading: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 8 },
    number: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.text },
    badge: {
        ...Typography.default('semiBold'),
        paddingHorizontal: 8,
        paddingVertical: 2,
        borderRadius: 10,
        fontSize: 12,
        color: theme.colors.fab.icon,
        backgroundColor: theme.colors.fab.background,
    },
}));
