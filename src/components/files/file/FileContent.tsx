import { Fragment, memo, useMemo } from 'react';
import { Text } from '@/components/diff/rows/bareViews';
import { renderSpans } from '@/components/diff/rows/renderSpans';
import { useDiffPalette } from '@/components/diff/useDiffPalette';
import type { SyntaxPlanEntry } from '@/diff/colouring/job';
import { mergeSpans } from '@/diff/document/mergeSpans';
import { fenceLanguage } from '@/diff/syntax/fenceLanguage';
import { BLOCK_LINES, codeText, ROW_HEIGHT } from './codeText';
import { DocumentText } from './DocumentText';
import { drawnLine, offsetOfLine, planSections, SECTION_LINES } from './fileLines';
import { LineWindow } from './LineWindow';
import { type Lines, linesOf } from './linesOf';
import { useSectionColours } from './useSectionColours';

/**
 * A longer document scrolls sideways like code: only lines of one height can be left out where nobody looks. What shows
 * first of a file that comes in pieces is longer than this as a rule, so its lines don't break for a moment only.
 */
const LONGEST_DOCUMENT = 190_000;

interface FileContentProps {
    content: string;
    language: string | null;
    line: number | null;
    /** Shown below the last line. */
    rest: string | null;
}

/** A file's text. It shows at once, and its colours follow from the background thread. */
export function FileContent({ content, language, line, rest }: FileContentProps) {
    const lines = useMemo(() => linesOf(content), [content]);
    const planOf = useMemo(() => planSections(lines, fenceLanguage(language)), [lines, language]);
    if (language === 'markdown' && rest === null && content.length <= LONGEST_DOCUMENT) {
        return <DocumentText key={line} lines={lines} line={line} />;
    }
    return (
        <LineWindow
            lines={lines}
            rest={rest}
            jumpTo={line === null ? undefined : offsetOfLine(line, ROW_HEIGHT)}
            renderBlock={(first) => (
                <CodeBlock lines={lines} first={first} plan={planOf(Math.floor(first / SECTION_LINES))} />
            )}
        />
    );
}

/** One text for the whole block, since on a phone a selection cannot reach from one text into another. */
const CodeBlock = memo(({ lines, first, plan }: { lines: Lines; first: number; plan: SyntaxPlanEntry | null }) => {
    const palette = useDiffPalette();
    const runs = useSectionColours(plan);
    return (
        <Text
            selectable
            allowFontScaling={false}
            style={[codeText, { paddingHorizontal: 16, color: palette.syntax.plain }]}
        >
            {lines.slice(first, first + BLOCK_LINES).map((line, index) => {
                const at = first + index;
                const spans = mergeSpans(drawnLine(line), runs?.[at % SECTION_LINES] ?? [], undefined, 1);
                return (
                    <Fragment key={at}>
                        {index > 0 ? '\n' : null}
                        {renderSpans(spans, palette)}
                    </Fragment>
                );
            })}
        </Text>
    );
});
