import type { ToolCall } from '@/sync/transcript/messageTypes';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { EditInputSchema, WriteInputSchema } from '../words/toolSchemas';
import { readGeminiEdit } from './editSources';
import { ToolDiffView } from './ToolDiffView';

interface Replacement {
    oldText?: string;
    newText?: string;
    fileName?: string;
}

function readEdit(tool: ToolCall): Replacement {
    const edit = EditInputSchema.safeParse(tool.input).data;
    return { oldText: edit?.old_string, newText: edit?.new_string, fileName: edit?.file_path };
}

interface SectionProps {
    tool: ToolCall;
    edit: Replacement;
    /** Stands for a new text that could not be read. */
    orElse?: string;
    showLineNumbers?: boolean;
}

function ReplacementSection({ tool, edit, orElse, showLineNumbers }: SectionProps) {
    const section = (
        <ToolSectionView fullWidth>
            <ToolDiffView {...edit} newText={edit.newText ?? orElse} showLineNumbers={showLineNumbers} />
        </ToolSectionView>
    );
    const isUnread = edit.oldText === undefined && edit.newText === undefined;
    return isUnread ? <InputWhileAsking tool={tool}>{section}</InputWhileAsking> : section;
}

export const EditViewFull = ({ tool }: ToolViewProps) => (
    <ReplacementSection tool={tool} edit={readEdit(tool)} showLineNumbers />
);

export const EditView = ({ tool }: ToolViewProps) => <ReplacementSection tool={tool} edit={readEdit(tool)} />;

export const GeminiEditView = ({ tool }: ToolViewProps) => (
    <ReplacementSection tool={tool} edit={readGeminiEdit(tool.input)} />
);

/** The whole file, as added lines. */
export function WriteView({ tool }: ToolViewProps) {
    const write = WriteInputSchema.safeParse(tool.input).data;
    return (
        <ReplacementSection
            tool={tool}
            edit={{ newText: write?.content, fileName: write?.file_path }}
            orElse="<no contents>"
        />
    );
}
