import type { ToolCall } from '@/sync/transcript/messageTypes';
import { InputWhileAsking, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { EditInputSchema, WriteInputSchema } from '../words/toolSchemas';
import { hasSeveralEditForms, type Replacement, readGeminiEdits } from './editSources';
import { ReplacementList } from './ReplacementList';

const NO_CONTENTS = '<no contents>';

function readEdit(tool: ToolCall): Replacement[] {
    const edit = EditInputSchema.safeParse(tool.input).data;
    return [
        {
            oldText: edit?.old_string,
            newText: edit?.new_string,
            fileName: edit?.file_path,
            replacesAll: edit?.replace_all,
        },
    ];
}

interface SectionProps {
    tool: ToolCall;
    edits: Replacement[];
    /** Shown in place of a new text that could not be read. */
    orElse?: string;
    showLineNumbers?: boolean;
    /** The input says more than these edits, so it is shown in their place while the call waits for permission. */
    tellsMore?: boolean;
}

const isUnread = ({ oldText, newText, fileName }: Replacement) =>
    !fileName || (oldText === undefined && newText === undefined);

function ReplacementSection({ tool, edits, orElse, showLineNumbers, tellsMore }: SectionProps) {
    const section = (
        <ToolSectionView fullWidth>
            <ReplacementList
                edits={edits.map((edit) => ({ ...edit, newText: edit.newText ?? orElse }))}
                showLineNumbers={showLineNumbers}
            />
        </ToolSectionView>
    );
    return tellsMore || edits.some(isUnread) ? <InputWhileAsking tool={tool}>{section}</InputWhileAsking> : section;
}

export const EditViewFull = ({ tool }: ToolViewProps) => (
    <ReplacementSection tool={tool} edits={readEdit(tool)} showLineNumbers />
);

export const EditView = ({ tool }: ToolViewProps) => <ReplacementSection tool={tool} edits={readEdit(tool)} />;

export const GeminiEditView = ({ tool }: ToolViewProps) => (
    <ReplacementSection tool={tool} edits={readGeminiEdits(tool.input)} tellsMore={hasSeveralEditForms(tool.input)} />
);

/** The whole file, as added lines. */
export function WriteView({ tool }: ToolViewProps) {
    const { content, file_path } = WriteInputSchema.safeParse(tool.input).data ?? {};
    // Emptying a file is a change too, but a diff between two empty texts would show none.
    const newText = content === '' ? NO_CONTENTS : content;
    return <ReplacementSection tool={tool} edits={[{ newText, fileName: file_path }]} orElse={NO_CONTENTS} />;
}
