/*
 * Draws one changed file of a patch: a header with its path, the kind of change and the line
 * counts, and the diff below it. The change is first turned into a diff source, and both the
 * counts and the diff come from that one source. A change without a source gets the header alone.
 * The header can be pressed only if the caller gives a route, and PatchFileHeader can also be used
 * by itself, without a diff.
 */
import { type Href, router } from 'expo-router';
import { memo, type ReactNode, use } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { DiffFileHeader } from '@/components/diff/DiffFileHeader';
import { useDiffPalette } from '@/components/diff/useDiffPalette';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { countContentStats, countPatchStats } from '@/diff/lineCounts';
import type { Metadata } from '@/wire/metadata';
import { ShownWhole } from '../card/ShownWhole';
import { oneLine } from '../words/oneLine';
import { getPatchMovePath, type PatchChange } from '../words/patches/patchChange';
import { baseName, resolvePath } from '../words/resolvePath';
import { type DiffSource, getPatchFileKind, getPatchFileSource } from './editSources';
import { ToolDiffView } from './ToolDiffView';

interface Props {
    file: string;
    change: PatchChange;
    metadata: Metadata | null;
    /** Where a tap on the header leads, if anywhere. */
    route?: string;
}

/**
 * The two forms of a source need different counters, and the key `patch` tells them apart, so a
 * source of two texts must not carry that key, not even as undefined.
 */
const countLines = (source: DiffSource) =>
    'patch' in source ? countPatchStats(source.patch) : countContentStats(source.oldText, source.newText);

/** One file of a patch: its header and its diff. */
export const PatchFile = memo(({ file, change, metadata, route }: Props) => {
    // Undefined if the change holds neither a patch nor any text. The header then gets no counts
    // and no diff is drawn below it.
    const source = getPatchFileSource(file, change);
    const movePath = getPatchMovePath(change);
    const header = (
        <PatchFileHeader
            path={oneLine(resolvePath(file, metadata))}
            change={change}
            movePath={movePath && oneLine(resolvePath(movePath, metadata))}
            stats={source && countLines(source)}
            right={route ? <Icon name="chevron-forward" size={16} style={styles.chevron} /> : undefined}
        />
    );
    return (
        <>
            {route ? (
                <Pressable
                    role="button"
                    style={({ pressed }) => pressed && styles.pressed}
                    onPress={() => router.navigate(route as Href)}
                >
                    {header}
                </Pressable>
            ) : (
                header
            )}
            {source ? <ToolDiffView {...source} fileName={baseName(file)} /> : null}
        </>
    );
});

interface HeaderProps {
    path: string;
    change: PatchChange;
    movePath?: string;
    /**
     * May be left out; the header then counts zero additions and zero deletions.
     */
    stats?: { additions: number; deletions: number };
    right?: ReactNode;
}

export function PatchFileHeader({ path, change, movePath, stats, right }: HeaderProps) {
    const { hunkBg } = useDiffPalette();
    // The spread of `stats` has to come after the zeros to replace them: 3 additions and 1
    // deletion win over 0 and 0, while undefined spreads to nothing and leaves the zeros.
    return (
        <View style={[styles.header, { backgroundColor: hunkBg }]}>
            <DiffFileHeader
                file={{ path, kind: getPatchFileKind(change), additions: 0, deletions: 0, ...stats }}
                wrap={use(ShownWhole)}
                right={right}
            />
            {movePath ? <Text style={styles.movePath}>{movePath}</Text> : null}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    header: { minHeight: 44, justifyContent: 'center' },
    pressed: { opacity: 0.6 },
    chevron: { color: theme.colors.textSecondary },
    movePath: {
        ...Typography.mono(),
        paddingHorizontal: 12,
        paddingBottom: 8,
        fontSize: 12,
        color: theme.colors.textSecondary,
    },
}));
