/*
 * Draws the raw text of a patch in blocks of lines, coloured by kind. The text is split once, and
 * each line gets a kind at the same index; `LineWindow` then asks for a block by the index of its
 * first line. Lines and kinds must therefore stay parallel.
 */
import { memo, useMemo } from 'react';
import { Text } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { splitLines } from '@/diff/hunks/splitLines';
import { BLOCK_LINES, codeText, ROW_HEIGHT } from './codeText';
import { drawnLine, type PatchLineKind, patchLineKinds } from './fileLines';
import { LineWindow } from './LineWindow';

/** A patch as git prints it, line by line. */
export function DiffDisplay({ diff }: { diff: string }) {
    // Both arrays keep their identity while `diff` is the same, and the memo of `PatchBlock`
    // relies on that to skip blocks already drawn.
    const lines = useMemo(() => splitLines(diff), [diff]);
    const kinds = useMemo(() => patchLineKinds(lines), [lines]);
    return (
        <LineWindow
            lines={lines}
            stretches
            renderBlock={(first) => <PatchBlock lines={lines} kinds={kinds} first={first} />}
        />
    );
}

const PatchBlock = memo(({ lines, kinds, first }: { lines: string[]; kinds: PatchLineKind[]; first: number }) =>
    lines.slice(first, first + BLOCK_LINES).map((line, index) => {
        // The position in the whole patch, not in the block: with `first` at 40, the third line
        // has `index` 2 and takes the kind at 42.
        const at = first + index;
        return (
            <Text
                key={at}
                selectable
                allowFontScaling={false}
                style={[codeText, styles.line, styles[kinds[at] ?? 'context']]}
            >
                {drawnLine(line) || ' '}
            </Text>
        );
    }),
);

/**
 * The border of 3 and the padding of 13 add up to the 16 of `line`, so marked lines start level
 * with the others. The kind's style must come after `line` to override its padding.
 */
const edge = { borderLeftWidth: 3, paddingLeft: 13 };
const bold = Typography.mono('semiBold');

const styles = StyleSheet.create((theme) => ({
    line: { height: ROW_HEIGHT, paddingLeft: 16, paddingRight: 16 },
    added: {
        ...edge,
        color: theme.colors.diff.addedText,
        backgroundColor: theme.colors.diff.addedBg,
        borderLeftColor: theme.colors.diff.addedBorder,
    },
    removed: {
        ...edge,
        color: theme.colors.diff.removedText,
        backgroundColor: theme.colors.diff.removedBg,
        borderLeftColor: theme.colors.diff.removedBorder,
    },
    hunk: { ...bold, color: theme.colors.diff.hunkHeaderText, backgroundColor: theme.colors.diff.hunkHeaderBg },
    fileName: { ...bold, color: theme.colors.text },
    context: { color: theme.colors.diff.contextText },
}));
