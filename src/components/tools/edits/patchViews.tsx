/*
 * Shows a patch that may touch several files, on the card and on the page of its call. Both views
 * read the changes from the input as pairs of file and change and draw a PatchFile for each. They
 * differ in where a file leads: from the card to the message's route for that file, from the page
 * to the file itself. Where no changes can be read, both hand over to PatchFallback. While the
 * call waits for permission, OtherForms adds the other forms found in the input.
 */
import type { ReactNode } from 'react';
import { CodeView } from '@/components/diff/CodeView';
import { getFileRoute } from '@/sync/files/fileAddress';
import { spellWholePath } from '@/sync/files/sessionFileLinks';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { getMessageRoute } from '../card/cardRoutes';
import { Stepwise } from '../card/Stepwise';
import { ToolError } from '../card/ToolError';
import { ToolSectionView } from '../card/ToolSectionView';
import type { ToolFullViewProps, ToolViewProps } from '../card/toolViewProps';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { getOtherPatchForms, getPatchChanges, getPatchText } from '../words/patches/getPatchChanges';
import { getPatchMovePath, type PatchChange } from '../words/patches/patchChange';
import { toolErrorText, toolResultText } from '../words/toolResults';
import { getPatchFileKind } from './editSources';
import { FileCard } from './FileCard';
import { PatchFile } from './PatchFile';
import { DIFFS_AT_ONCE } from './ToolDiffView';

export function CodexPatchView({ tool, metadata, sessionId, messageId }: ToolViewProps) {
    const changes = getPatchChanges(tool.input);
    // The result is read as a failure in the error state alone, so what a successful call returns
    // is not mistaken for one.
    const failure = tool.state === 'error' ? toolErrorText(tool.result) : undefined;
    const error = failure === undefined ? null : <ToolError message={failure} />;
    if (!changes) return <PatchFallback tool={tool} error={error} />;
    // The route needs both ids; if either is missing, the file is still drawn, but without a
    // route.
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
            <OtherForms tool={tool} />
        </>
    );
}

function OtherForms({ tool }: { tool: ToolCall }) {
    if (!isAwaitingPermission(tool)) return null;
    return getOtherPatchForms(tool.input).map((form, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the forms have no identity beside their place
        <ToolSectionView key={place} title={t('toolView.input')}>
            <CodeView code={toolResultText(form) ?? ''} />
        </ToolSectionView>
    ));
}

export function CodexPatchViewFull({ tool, metadata, sessionId, focusFile }: ToolFullViewProps) {
    const changes = getPatchChanges(tool.input);
    if (!changes) return <PatchFallback tool={tool} />;
    const routeTo = (file: string, change: PatchChange) => {
        // Until the call is completed, a file to be deleted keeps its route and a moved one goes
        // by its old name. For a move from a.ts to b.ts the route leads to a.ts at first and to
        // b.ts once the call is done.
        const isDone = tool.state === 'completed';
        if (!sessionId || (isDone && getPatchFileKind(change) === 'deleted')) return undefined;
        return getFileRoute(sessionId, spellWholePath((isDone && getPatchMovePath(change)) || file));
    };
    // A focus file that is not among the changes is ignored, so the page then shows all the files
    // instead of none.
    const isFocused = focusFile !== undefined && changes.has(focusFile);
    return (
        <>
            <Stepwise items={[...changes].filter(([file]) => !isFocused || file === focusFile)} step={DIFFS_AT_ONCE}>
                {([file, change]) => (
                    <FileCard>
                        <PatchFile file={file} change={change} metadata={metadata} route={routeTo(file, change)} />
                    </FileCard>
                )}
            </Stepwise>
            <OtherForms tool={tool} />
        </>
    );
}

/** What the agent sent, where no file can be read from it. */
function PatchFallback({ tool, error }: { tool: ToolCall; error?: ReactNode }) {
    const { input } = tool;
    // The patch text alone would leave the other forms out just when somebody has to decide on
    // them, so in that case the text is made from the whole input.
    const hidesOthers = isAwaitingPermission(tool) && getOtherPatchForms(input).length > 0;
    // The whole input also serves where no patch text is found. An empty text draws no code block,
    // which leaves the title and the error, if there is one.
    const text = (hidesOthers ? undefined : getPatchText(input)) ?? toolResultText(input);
    return (
        <ToolSectionView title={t('tools.names.applyChanges')}>
            {error}
            {text ? <CodeView code={text} /> : null}
        </ToolSectionView>
    );
}
