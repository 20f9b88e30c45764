/*
 * Shows the diff and code views with fixed samples, each in a captioned card. The patch is parsed
 * once into files, and each file gets a header that folds its content; the other cards hand texts,
 * a patch or pictures straight to a view and vary its layout props. The costly samples sit in a
 * table of functions, and nothing of them is built until a button calls its function. The result
 * is then kept in state and drawn above the other cards.
 */
import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { CodeView } from '@/components/diff/CodeView';
import { DiffChunk } from '@/components/diff/DiffChunk';
import { DiffFileHeader } from '@/components/diff/DiffFileHeader';
import { DiffFileView } from '@/components/diff/DiffFileView';
import { DiffImageView } from '@/components/diff/DiffImageView';
import { useDiffDocument } from '@/components/diff/useDiffDocument';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Text } from '@/components/kit/Text';
import type { DiffFile } from '@/diff/model';
import { longOutput, longPatch, minifiedLine, PATCH, PICTURES, TEXTS } from './diffSamples';

/** Large samples show only on request, because they would make the gallery slow to open. */
const LARGE: Record<string, () => ReactNode> = {
    '5,000 lines': () => <DiffChunk patch={longPatch()} collapseAfter={600} />,
    'Minified line': () => <DiffChunk fileName="app.min.js" newText={minifiedLine()} />,
    'Long output': () => <CodeView code={longOutput()} />,
};

/** A patch of several files, two texts in each layout, pictures, plain code, and the large cases. */
export function DiffSection() {
    // The path of a file is its React key below, so a path should occur only once in the sample
    // patch.
    const { files } = useDiffDocument({ kind: 'patch', patch: PATCH });
    // Holds the finished element and not the function that makes it, so the long text is generated
    // once per press and not on each draw. It starts as undefined, which React draws as nothing.
    // One large sample shows at a time, since a press replaces the one before; the key on the
    // Sample makes React mount a fresh view when the title changes, so no folding or scrolling
    // state carries over from '5,000 lines' to 'Long output'.
    const [large, setLarge] = useState<ReactNode>();
    return (
        <View style={styles.page}>
            <View style={styles.buttons}>
                {Object.entries(LARGE).map(([title, draw]) => (
                    <RoundButton
                        key={title}
                        title={title}
                        size="small"
                        onPress={() =>
                            setLarge(
                                <Sample key={title} name={title}>
                                    {draw()}
                                </Sample>,
                            )
                        }
                    />
                ))}
            </View>
            {large}
            <Sample name="Patch">
                {files.map((file) => (
                    <ChangedFile key={file.path} file={file} />
                ))}
            </Sample>
            <Sample name="Unified">
                <DiffChunk {...TEXTS} />
            </Sample>
            <Sample name="Wrapped">
                <DiffChunk {...TEXTS} wrap showLineNumbers={false} />
            </Sample>
            <Sample name="Without numbers">
                <DiffChunk patch={PATCH} showLineNumbers={false} />
            </Sample>
            <Sample name="Split">
                <DiffChunk {...TEXTS} split />
            </Sample>
            <Sample name="Pictures">
                <DiffImageView {...PICTURES} />
                <DiffImageView after={PICTURES.after} />
            </Sample>
            <Sample name="Code">
                <CodeView code={JSON.stringify({ command: 'npm test', timeout: 120 }, null, 2)} />
            </Sample>
        </View>
    );
}

/**
 * The name is both the visible caption and the testID, so changing a caption also changes how a
 * test finds the card.
 */
function Sample({ name, children }: { name: string; children: ReactNode }) {
    return (
        <View testID={name} style={styles.sample}>
            <Text style={styles.note}>{name}</Text>
            <View style={styles.card}>{children}</View>
        </View>
    );
}

/**
 * Each file has its own two flags, so folding one leaves the others open. Folding removes the
 * DiffFileView from the tree, and opening it mounts a new one that has lost any state of its own.
 */
function ChangedFile({ file }: { file: DiffFile }) {
    const [collapsed, setCollapsed] = useState(false);
    // Goes from false to true and never back. The note is drawn outside the folded part, so it
    // stays visible when the file is collapsed.
    const [isAsked, setAsked] = useState(false);
    return (
        <View>
            <DiffFileHeader file={file} collapsed={collapsed} onToggle={() => setCollapsed(!collapsed)} />
            {!collapsed && <DiffFileView file={file} onExpandContext={() => setAsked(true)} />}
            {isAsked && <Text style={styles.note}>Asked for the unchanged lines</Text>}
        </View>
    );
}

/**
 * The card clips its content, because the lines of a diff would otherwise paint over the rounded
 * corners.
 */
const styles = StyleSheet.create((theme) => ({
    page: { maxWidth: 800, gap: 12 },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    sample: { gap: 4 },
    card: { overflow: 'hidden', borderRadius: 10, backgroundColor: theme.colors.surface },
    note: { color: theme.colors.textSecondary },
}));
