import type { ReactNode } from 'react';
import { CodeView } from '@/components/diff/CodeView';
import { t } from '@/text/t';
import { getMessageRoute } from '../card/cardRoutes';
import { Stepwise } from '../card/Stepwise';
import { ToolError } from '../card/ToolError';
import { ToolSectionView } from '../card/ToolSectionView';
import type { ToolFullViewProps, ToolViewProps } from '../card/toolViewProps';
import { getPatchChanges, getPatchText } from '../words/patches/getPatchChanges';
import { toolResultText } from '../words/toolResults';
import { FileCard } from './FileCard';
import { PatchFile } from './PatchFile';
import { DIFFS_AT_ONCE } from './ToolDiffView';

export function CodexPatchView({ tool, metadata, sessionId, messageId }: ToolViewProps) {
    const changes = getPatchChanges(tool.input);
    const failure = tool.state === 'error' ? toolResultText(tool.result) : undefined;
    const error = failure === undefined ? null : <ToolError message={failure} />;
    if (!changes) return <PatchFallback input={tool.input} error={error} />;
    const routeTo = (file: string) =>
        sessionId && messageId ? getMessageRoute(sessionId, messageId, file) : undefined;
    return (
        <>
            {error}
            <Stepwise items={[...changes]} step={DIFFS_AT_ONCE}>
                {([file, change]) => (
                    <ToolSectionView fullWidth>
                        <PatchFile file={file} change={change} metadata={metadata} route={routeTo(file)} />
                    </ToolSectionView>
                )}
            </Stepwise>
        </>
    );
}

export function CodexPatchViewFull({ tool, metadata, focusFile }: ToolFullViewProps) {
    const changes = getPatchChanges(tool.input);
    if (!changes) return <PatchFallback input={tool.input} />;
    const isFocused = focusFile !== undefined && changes.has(focusFile);
    return (
        <Stepwise items={[...changes].filter(([file]) => !isFocused || file === focusFile)} step={DIFFS_AT_ONCE}>
            {([file, change]) => (
                <FileCard>
                    <PatchFile file={file} change={change} metadata={metadata} />
                </FileCard>
            )}
        </Stepwise>
    );
}

/** What the agent sent, where no file can be read from it. */
function PatchFallback({ input, error }: { input: unknown; error?: ReactNode }) {
    const text = getPatchText(input) ?? toolResultText(input);
    return (
        <ToolSectionView title={t('tools.names.applyChanges')}>
            {error}
            {text ? <CodeView code={text} /> : null}
        </ToolSectionView>
    );
}
