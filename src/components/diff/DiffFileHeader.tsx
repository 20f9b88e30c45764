import { memo, type ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Typography } from '@/constants/Typography';
import { ownEntry } from '@/utils/values/ownEntry';
import { FileIcon } from './FileIcon';
import { StartShortenedText } from './StartShortenedText';

interface DiffFileHeaderProps {
    file: { path: string; kind: string; additions: number; deletions: number };
    collapsed?: boolean;
    /** With it the header has a chevron and takes presses. */
    onToggle?: () => void;
    /** Stands in place of folder and name. */
    title?: string;
    right?: ReactNode;
}

const BADGES = { added: 'new', deleted: 'deleted', renamed: 'renamed' } as const;

/** The one line that names a changed file and counts its changes. */
export const DiffFileHeader = memo(({ file, collapsed = false, onToggle, title, right }: DiffFileHeaderProps) => {
    const { path, kind, additions, deletions } = file;
    const name = path.slice(path.lastIndexOf('/') + 1) || path;
    const badge = ownEntry(BADGES, kind);
    const content = (
        <>
            {onToggle && (
                <Icon name={collapsed ? 'chevron-forward' : 'chevron-down'} size={14} style={styles.chevron} />
            )}
            <FileIcon fileName={name} size={16} />
            <View style={styles.names}>
                <StartShortenedText text={title || path.slice(0, path.length - name.length)} style={styles.folder} />
                {!title && (
                    <Text numberOfLines={1} style={styles.name}>
                        {name}
                    </Text>
                )}
            </View>
            {badge && <Text style={styles.badge(badge)}>{badge}</Text>}
            {additions > 0 && <Text style={styles.additions}>{`+${additions}`}</Text>}
            {deletions > 0 && <Text style={styles.deletions}>{`−${deletions}`}</Text>}
            {right}
        </>
    );
    if (!onToggle) return <View style={styles.row}>{content}</View>;
    return (
        <Pressable
            role="button"
            aria-expanded={!collapsed}
            onPress={() => onToggle()}
            style={[styles.row, styles.pressable]}
        >
            {content}
        </Pressable>
    );
});

const styles = StyleSheet.create(({ colors: { diff, text, textSecondary } }) => ({
    row: {
        minHeight: 36,
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        paddingHorizontal: 12,
        backgroundColor: diff.hunkHeaderBg,
    },
    pressable: { minHeight: 44 },
    chevron: { color: textSecondary },
    names: { flex: 1, flexDirection: 'row', alignItems: 'baseline', overflow: 'hidden' },
    folder: { ...Typography.mono(), flexShrink: 1, fontSize: 12, color: textSecondary },
    name: { ...Typography.mono('semiBold'), flexShrink: 0, maxWidth: '100%', fontSize: 12.5, color: text },
    badge: (badge: string) => ({
        ...Typography.mono('semiBold'),
        fontSize: 10.5,
        textTransform: 'uppercase',
        color: badge === 'new' ? diff.markerAdded : badge === 'deleted' ? diff.markerRemoved : textSecondary,
    }),
    additions: { ...Typography.mono(), fontSize: 12, color: diff.markerAdded },
    deletions: { ...Typography.mono(), fontSize: 12, color: diff.markerRemoved },
}));
