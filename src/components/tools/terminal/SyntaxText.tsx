/*
 * Draws a text in syntax colours, piece by piece. The text becomes a plan of at most one job; the
 * outcome under that job's key is turned into spans, and these are dealt out to the pieces. Where
 * any of these steps yields nothing, the same text is drawn plain.
 */
import { useMemo } from 'react';
import { type StyleProp, Text, type TextStyle, View } from 'react-native';
import { useSyntaxRequests } from '@/components/diff/colouring/useSyntaxRequests';
import { useDiffPalette } from '@/components/diff/useDiffPalette';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import type { SyntaxPlanEntry } from '@/diff/colouring/job';
import type { SyntaxOutcomes } from '@/diff/colouring/plan';
import type { SyntaxKind } from '@/diff/syntax/highlightLines';
import { drawTabs } from '@/platform/screen/drawnTabs';
import { textPieces } from '@/utils/strings/textPieces';
import { Stepwise } from '../card/Stepwise';
import { type CodeSpan, codeSyntaxSpans, planCodeSyntax, spansByPiece } from './codeSyntax';

interface Props {
    code: string;
    language: string | null;
    style?: StyleProp<TextStyle>;
    /** Default: the colours of the current theme. */
    colors?: Record<SyntaxKind, string>;
}

const ON_SCREEN = 2;
/**
 * Transparent text is still laid out, so the block keeps its room while the colours are on their
 * way.
 */
const hidden = { opacity: 0 };

function colouredPieces(code: string, [entry]: SyntaxPlanEntry[], outcomes: SyntaxOutcomes): CodeSpan[][] | null {
    // The plan is empty for a text without a language or beyond the limits.
    if (!entry) return null;
    const start = performance.now();
    const spans = codeSyntaxSpans(entry.input, outcomes.get(entry.key));
    const took = performance.now() - start;
    // Only a slow pass is logged, and only with its sizes, never with the text.
    if (took > 2) {
        console.log(
            `[perf] terminal syntax apply=${took.toFixed(1)}ms chars=${code.length} spans=${spans?.length ?? 0}`,
        );
    }
    return spans && spansByPiece(spans, textPieces(code));
}

/** A text in the colours of its language. It stays invisible until the colours are ready, but for a second at most. */
export function SyntaxText({ code: given, language, style, colors }: Props) {
    // Plan, spans and pieces must all come from this one text, because the spans are dealt out by
    // counting characters. Using `given` for one of them could shift the colours.
    const code = useMemo(() => drawTabs(given), [given]);
    const themed = useDiffPalette().syntax;
    // Spans name only a kind and the colour is looked up while drawing, so a change of theme needs
    // no new job.
    const palette = colors ?? themed;
    // The plan keeps its identity until text or language changes. Otherwise `pieces` would be
    // worked out again on each render.
    const plan = useMemo(() => planCodeSyntax(code, language), [code, language]);
    const { outcomes, pending } = useSyntaxRequests(plan, ON_SCREEN);
    const pieces = useMemo(() => colouredPieces(code, plan, outcomes), [code, plan, outcomes]);
    // Plain spans are bare strings inside the outer text, which saves an element for each.
    // Selection is off while the text is invisible.
    return (
        <View aria-hidden={pending} style={pending && hidden}>
            {pieces ? (
                <Stepwise items={pieces} step={1}>
                    {(spans) => (
                        <Text selectable={!pending} style={style}>
                            {spans.map(({ t, k }, position) =>
                                k === 'plain' ? (
                                    t
                                ) : (
                                    // biome-ignore lint/suspicious/noArrayIndexKey: spans have no identity beside their place
                                    <Text key={position} style={{ color: palette[k] }}>
                                        {t}
                                    </Text>
                                ),
                            )}
                        </Text>
                    )}
                </Stepwise>
            ) : (
                <PiecewiseText text={code} selectable={!pending} style={style} />
            )}
        </View>
    );
}
