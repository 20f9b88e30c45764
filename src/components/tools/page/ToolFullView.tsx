/*
 * Puts together the page of a tool call: a link to its file, the main view, the outcome and, in
 * developer mode, the raw JSON. The main view is the one registered for the tool, else
 * TaskViewFull if the call has child messages, else GenericSections. Outcome decides whether the
 * result adds anything to that view and in which form. PageColumn is the scrolling frame around
 * it, which MessageDetail also uses for plain text messages.
 */
import { memo, type ReactNode } from 'react';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { CodeView } from '@/components/diff/CodeView';
import { layout } from '@/components/kit/dimensions/layout';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { SelectableTexts } from '@/components/kit/PiecewiseText';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { useLocalSetting } from '@/sync/storage/hooks/accountHooks';
import { isLaunchReceipt } from '@/sync/transcript/launchReceipt';
import { t } from '@/text/t';
import { WholeToolError } from '../card/ToolError';
import { OutputSection, SectionInset, ToolSectionView } from '../card/ToolSectionView';
import type { ToolFullViewProps } from '../card/toolViewProps';
import { TaskViewFull } from '../progress/TaskView';
import { getToolFullViewComponent } from '../toolViewRegistry';
import { outgrowsDiff } from '../words/outgrowsDiff';
import { getSubagentAnswer } from '../words/subagentAnswer';
import { getToolSummaryCategory, isPlanToolName, isTerminalToolName } from '../words/toolCategories';
import { toolErrorText } from '../words/toolResults';
import { FileLink } from './FileLink';
import { GenericSections, PageSection } from './GenericSections';
import { getRawToolJson } from './pageWords';

/**
 * Serves as the padding of the column and as the inset handed to SectionInset. The two have to
 * agree for a diff to take up exactly the margins.
 */
const MARGIN = 16;
/** On a page of at most this width, a diff also takes up the margins. */
const NARROW = 700;

/** A tool call in full. */
export const ToolFullView = memo((call: ToolFullViewProps) => {
    const { tool, messages } = call;
    // A call that outgrows its diff is treated like an unknown tool, even if a view is registered
    // for it: without child messages it ends in GenericSections.
    const KnownView = outgrowsDiff(tool) ? undefined : getToolFullViewComponent(tool.name);
    const FullView = KnownView ?? (messages.length > 0 ? TaskViewFull : undefined);
    const showsRawJson = useLocalSetting('devModeEnabled');
    // A width of 700 still counts as narrow. An edit gets an inset of 16 at a width of 390 and of
    // 0 at 1024; other tools get 0 at both.
    const isNarrow = useLayoutDimensions().width <= NARROW;
    const isEdit = getToolSummaryCategory(tool.name) === 'edit';
    // GenericSections draws an outcome of its own, so the one here is added only beside a
    // FullView; otherwise the result would stand on the page twice.
    return (
        <PageColumn maxWidth={isEdit ? layout.maxWidth : 800}>
            <SectionInset value={isEdit && isNarrow ? MARGIN : 0}>
                <FileLink {...call} />
                {FullView ? <FullView {...call} /> : <GenericSections tool={tool} />}
                {FullView && !isTerminalToolName(tool.name) ? <Outcome {...call} /> : null}
                {showsRawJson ? (
                    <PageSection icon="code-slash" title={t('tools.fullView.rawJsonDevMode')}>
                        <CodeView code={getRawToolJson(tool, messages)} />
                    </PageSection>
                ) : null}
            </SectionInset>
        </PageColumn>
    );
});

function Outcome({ tool, messages }: ToolFullViewProps) {
    const { name, state, result } = tool;
    // Errors come before the cases that hold a result back, so a failed plan or edit still says
    // why. `||` also replaces an empty error text with the general words.
    if (state === 'error') {
        return (
            <ToolSectionView>
                <WholeToolError message={toolErrorText(result) || t('tools.fullView.error')} />
            </ToolSectionView>
        );
    }
    // The result of a plan's call only repeats the plan. That of an edit repeats the edit, and often the whole file.
    if (isPlanToolName(name)) return null;
    // An edit that answers with a string goes on and has it printed. `typeof null` is 'object' as
    // well, so a null result stops here.
    if (getToolSummaryCategory(name) === 'edit' && typeof result === 'object') return null;
    // Asked before the state is checked, so an answer that is already there can be shown while the
    // call is still running.
    const answer = getSubagentAnswer(tool, messages);
    if (answer) {
        return (
            <ToolSectionView title={t('tools.fullView.output')}>
                <MarkdownView markdown={answer} offersAnswers={false} />
            </ToolSectionView>
        );
    }
    // A launch receipt is kept off the page here, so it is not printed as if it were the output.
    if (state === 'running' || result === undefined || result === null || isLaunchReceipt(result)) return null;
    return <OutputSection title={t('tools.fullView.output')} tool={tool} />;
}

export function PageColumn({ maxWidth = 800, children }: { maxWidth?: number; children: ReactNode }) {
    return (
        <ScrollView tabIndex={0} testID="message-page" style={styles.page} contentContainerStyle={styles.content}>
            <View style={[styles.column, { maxWidth }]}>
                <SelectableTexts value={true}>{children}</SelectableTexts>
            </View>
        </ScrollView>
    );
}

/**
 * The bottom padding grows with the inset of the device: an inset of 34 makes 58, so the last
 * lines can be scrolled clear of that area.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.surface },
    content: { alignItems: 'center', paddingTop: 12, paddingBottom: 24 + rt.insets.bottom },
    column: { width: '100%', paddingHorizontal: MARGIN },
}));
