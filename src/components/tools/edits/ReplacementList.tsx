/*
 * Lists the replacements of one call, each with an optional file header, an optional badge and its
 * diff. Stepwise receives the edits together with a step of DIFFS_AT_ONCE and calls the function
 * below for an edit. The file names of all edits are compared beforehand, since one edit alone
 * cannot tell whether it needs a header.
 */
import { use } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { DiffFileHeader } from '@/components/diff/DiffFileHeader';
import { countContentStats } from '@/diff/lineCounts';
import { ShownWhole } from '../card/ShownWhole';
import { Stepwise } from '../card/Stepwise';
import { oneLine } from '../words/oneLine';
import { asPieces, type Replacement } from './editSources';
import { ReplaceAllBadge } from './ReplaceAllBadge';
import { DIFFS_AT_ONCE, ToolDiffView } from './ToolDiffView';

interface Props {
    edits: readonly Replacement[];
    showLineNumbers?: boolean;
}

/** Edits one below the other. If they change several files, each edit names its file. */
export function ReplacementList({ edits, showLineNumbers }: Props) {
    const isWhole = use(ShownWhole);
    // A missing name counts as a name of its own: `a` and `a` give one entry and no headers, while
    // `a` and undefined give two, so the first edit gets a header and the unnamed one still has
    // none.
    const hasSeveralFiles = new Set(edits.map(({ fileName }) => fileName)).size > 1;
    return (
        <View style={styles.edits}>
            <Stepwise items={edits} step={DIFFS_AT_ONCE}>
                {(edit) => {
                    const { fileName, replacesAll } = edit;
                    // The header's counts and the diff must both use these texts, not those of the
                    // edit. For `a` replaced by `a\nb`, the added line breaks make it one addition
                    // and no deletion.
                    const texts = asPieces(edit);
                    const header = hasSeveralFiles && fileName && { path: oneLine(fileName), kind: 'modified' };
                    return (
                        <View>
                            {header ? (
                                <DiffFileHeader
                                    wrap={isWhole}
                                    file={{ ...header, ...countContentStats(texts.oldText, texts.newText) }}
                                />
                            ) : null}
                            {replacesAll ? (
                                <View style={styles.badge}>
                                    <ReplaceAllBadge />
                                </View>
                            ) : null}
                            <ToolDiffView {...texts} fileName={fileName} showLineNumbers={showLineNumbers} />
                        </View>
                    );
                }}
            </Stepwise>
        </View>
    );
}

const styles = StyleSheet.create({
    edits: { gap: 8 },
    badge: { flexDirection: 'row', paddingVertical: 6, paddingHorizontal: 12 },
});
