import { memo, type ReactNode } from 'react';
import { Icon } from '@/components/kit/Icon';
import { startCut } from '@/platform/screen/startCut';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { ownEntry } from '@/utils/values/ownEntry';
import { FileIcon } from './FileIcon';
import { headerLook } from './headerLook';
import { Pressable, View } from './rows/bareViews';
import { PieceText, LineText as Text } from './rows/LineText';
import { useDiffPalette } from './useDiffPalette';

interface DiffFileHeaderProps {
    file: { path: string; kind: string; additions: number; deletions: number };
    collapsed?: boolean;
    /** Called on a press. With it the header has a chevron. */
    onToggle?: () => void;
    /** Breaks a long path into several lines instead of cutting off its start. */
    wrap?: boolean;
    /** Shown instead of the folder and the name. */
    title?: string;
    right?: ReactNode;
}

const BADGES = { added: 'new', deleted: 'deleted', renamed: 'renamed' } as const;

/** Names a changed file and counts its changes. Its folder is cut, but not its name, of which the end may matter. */
export const DiffFileHeader = memo(({ file, collapsed = false, onToggle, wrap, title, right }: DiffFileHeaderProps) => {
    const { kind, additions, deletions } = file;
    const path = markTurningSigns(file.path);
    const name = path.slice(path.lastIndexOf('/', path.length - 2) + 1);
    const badge = ownEntry(BADGES, kind);
    const folder = path.slice(0, path.length - name.length);
    const styles = headerLook(useDiffPalette());
    const content = (
        <>
            {onToggle && (
                <Icon name={collapsed ? 'chevron-forward' : 'chevron-down'} size={14} style={styles.chevron} />
            )}
            <FileIcon fileName={name} size={16} />
            {wrap ? (
                <Text style={styles.whole}>
                    <PieceText style={styles.wholeFolder}>{folder}</PieceText>
                    {name}
                </Text>
            ) : (
                <View style={styles.names}>
                    <Text numberOfLines={1} ellipsizeMode="head" style={styles.folder}>
                        {startCut.line(title || folder)}
                    </Text>
                    {!title && <Text style={styles.name}>{name}</Text>}
                </View>
            )}
            {badge && <Text style={styles[badge]}>{badge}</Text>}
            {additions > 0 && <Text style={styles.additions}>{`+${additions}`}</Text>}
            {deletions > 0 && <Text style={styles.deletions}>{`−${deletions}`}</Text>}
            {right}
        </>
    );
    if (!onToggle) return <View style={styles.row}>{content}</View>;
    return (
        <Pressable role="button" aria-expanded={!collapsed} onPress={() => onToggle()} style={styles.pressableRow}>
            {content}
        </Pressable>
    );
});
