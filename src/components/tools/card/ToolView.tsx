/*
 * Draws one tool call with its header, its content and the prompt for its permission. The look is
 * worked out once for each drawing of the card and then decides on header, frame and content. Two
 * measurements come back as state: where the content ends, and how high the answers are. The first
 * goes to the repeated header, the second down through a context. A card that throws is replaced
 * by a plain row that still carries the prompt.
 */
import { memo, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Guard } from '@/components/kit/Guard';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { getRefusalWords } from '@/sync/transcript/refusals';
import { isAnswerable, readAskedQuestions } from '../prompts/formQuestions';
import { PermissionFooter } from '../prompts/PermissionFooter';
import { AnswersHeight } from '../prompts/useRoomAboveAnswers';
import { getToolViewComponent } from '../toolViewRegistry';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { isHiddenToolCall } from '../words/knownTools';
import { outgrowsDiff } from '../words/outgrowsDiff';
import { shouldRenderToolCardHeader } from '../words/toolCategories';
import { toolResultText } from '../words/toolResults';
import { AskedAgain } from './AskedAgain';
import { CardHeader } from './CardHeader';
import { type CardLook, getCardLook } from './cardLook';
import { getCardRoute } from './cardRoutes';
import { ShownWhole } from './ShownWhole';
import { ToolError } from './ToolError';
import { CARD_INSET, InputSection, InputWhileAsking, OutputSection } from './ToolSectionView';
import type { ToolViewProps } from './toolViewProps';

/** A tool call in the transcript: a card or a single row, and below it the answers to its permission request. */
export const ToolView = memo((call: ToolViewProps) => {
    const compactSetting = useSetting('compactToolCalls');
    return <ToolCard call={call} compactSetting={compactSetting} />;
});

interface ToolCardProps {
    call: ToolViewProps;
    compactSetting: boolean;
}

export function ToolCard(props: ToolCardProps) {
    const { call } = props;
    // A hidden call leaves before the guard, so it gets neither a card nor a prompt.
    if (isHiddenToolCall(call.tool)) return null;
    // The key is the tool object itself: an updated call counts as a new one, a mere redraw with
    // the same object does not.
    return (
        <Guard resetKey={call.tool} fallback={() => <PlainRow call={call} />}>
            <Card {...props} />
        </Guard>
    );
}

function Card({ call, compactSetting }: ToolCardProps) {
    const { tool } = call;
    const look = getCardLook(call, compactSetting, getToolViewComponent(tool.name) !== undefined);
    // A row has nothing but its header, so it cannot go without one. Only cards may drop it,
    // depending on the tool.
    const hasHeader = look.kind === 'row' || shouldRenderToolCardHeader(tool.name);
    const isAsked = isAwaitingPermission(tool);
    // Stays 0 until the content is laid out, and is only measured while the call waits for
    // permission. The layout's y counts from the card's upper edge: content of height 400 below a
    // header of 60 ends at 460.
    const [contentEnd, setContentEnd] = useState(0);
    const [answersHeight, setAnswersHeight] = useState<number | null>(null);
    // A row and the card of a "file" call get no background, rounded corners or inset.
    const isFramed = look.kind === 'card' && tool.name !== 'file';
    // The repeated header stands between content and prompt, and is left out where a form takes
    // the answers. An AskUserQuestion call reaches the prompt's buttons only if its form is
    // unreadable, and then it can be refused but not allowed.
    const card = (
        <View testID={`tool-${look.kind}`} style={isFramed && styles.card}>
            {hasHeader ? (
                <CardHeader tool={tool} look={look} sessionId={call.sessionId} route={getCardRoute(call, look)} />
            ) : null}
            {look.kind === 'card' ? (
                <View
                    style={isFramed && styles.content}
                    onLayout={
                        isAsked ? ({ nativeEvent: { layout } }) => setContentEnd(layout.y + layout.height) : undefined
                    }
                >
                    <ShownWhole value={isAsked}>
                        <CardContent call={call} showsError={look.showsError} />
                    </ShownWhole>
                </View>
            ) : null}
            {isAsked && look.kind === 'card' && !isAnsweredByForm(tool) ? (
                <AskedAgain tool={tool} look={look} contentEnd={contentEnd} />
            ) : null}
            <Prompt call={call} canAllow={tool.name !== 'AskUserQuestion'} onMeasured={setAnswersHeight} />
        </View>
    );
    // The height is measured by the prompt deep inside, but is needed by its neighbours as well.
    // It therefore takes the way through this component's state: null on the first pass, the
    // measured number on the next.
    return <AnswersHeight value={answersHeight}>{card}</AnswersHeight>;
}

function CardContent({ call, showsError }: { call: ToolViewProps; showsError: boolean }) {
    const { name, input, state, result } = call.tool;
    // A change that is too much for the diff loses its own view and falls through to the plain
    // input below.
    const InlineView = outgrowsDiff(call.tool) ? undefined : getToolViewComponent(name);
    // Words for a refusal come before the result's own text. Without either, the box is empty.
    const error = showsError ? <ToolError message={getRefusalWords(result) ?? toolResultText(result) ?? ''} /> : null;
    if (InlineView) {
        return (
            <>
                <InlineView {...call} />
                {error}
            </>
        );
    }
    // Without a view of its own, a call shows its error instead of input and output, not beside
    // them. Output needs a completed call and a result that is not empty.
    return (
        error ?? (
            <>
                <InputSection input={input} />
                {state === 'completed' && result ? <OutputSection tool={call.tool} /> : null}
            </>
        )
    );
}

/**
 * A question is answered by its form, without permission buttons. If the form cannot be read, the buttons are shown, so
 * that the question can at least be refused.
 */
function isAnsweredByForm({ name, input }: ToolViewProps['tool']): boolean {
    // The name is compared first, so the input of other tools is never read as questions.
    return name === 'AskUserQuestion' && isAnswerable(readAskedQuestions(input));
}

interface PromptProps {
    call: ToolViewProps;
    canAllow?: boolean;
    onMeasured?: (answersHeight: number) => void;
}

function Prompt({ call: { tool, sessionId, metadata }, canAllow, onMeasured }: PromptProps) {
    // There is no test for a pending request here: a permission that is already decided also
    // reaches the footer.
    if (!tool.permission || !sessionId) return null;
    if (isAnsweredByForm(tool)) return null;
    return (
        <PermissionFooter
            permission={tool.permission}
            sessionId={sessionId}
            toolName={tool.name}
            toolInput={tool.input}
            metadata={metadata}
            canAllow={canAllow}
            onMeasured={onMeasured}
        />
    );
}

/**
 * Shown when a card fails to render. The agent may still be waiting for an answer; if not even the input can be shown,
 * the call can only be refused.
 */
function PlainRow({ call }: { call: ToolViewProps }) {
    // Built by hand from the tool's name, because getCardLook may be the very thing that threw.
    const look: CardLook = {
        kind: 'row',
        label: call.tool.name,
        icon: { font: 'Ionicons', name: 'construct-outline' },
        isIconMuted: true,
        mark: 'none',
    };
    // The header gets no route, so this row cannot be tapped. It stands outside the inner guard
    // and remains when the input fails to draw.
    return (
        <View testID="tool-undrawable">
            <CardHeader tool={call.tool} look={look} sessionId={call.sessionId} />
            <Guard resetKey={call.tool} fallback={() => <Prompt call={call} canAllow={false} />}>
                <InputWhileAsking tool={call.tool} />
                <Prompt call={call} />
            </Guard>
        </View>
    );
}

/**
 * The inset equals the default of SectionInset, so a section of full width, with its margin of
 * -12, ends exactly at the card's edge.
 */
const styles = StyleSheet.create((theme) => ({
    card: { marginVertical: 4, borderRadius: 10, overflow: 'hidden', backgroundColor: theme.colors.surfaceHigh },
    content: { paddingHorizontal: CARD_INSET },
}));
