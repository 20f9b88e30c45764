import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { DiffFileHeader } from '@/components/diff/DiffFileHeader';
import { layout } from '@/components/kit/dimensions/layout';
import { Guard } from '@/components/kit/Guard';
import type { DiffListItem } from '@/sync/files/changes/diffListItem';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { deepEqual } from '@/utils/values/deepEqual';
import { NoticeLine } from './notices';
import { SectionBody, type SectionOptions } from './SectionBody';

interface Props extends SectionOptions {
    item: DiffListItem;
    collapsed: boolean;
    showSizeHint: boolean;
    isMarked: boolean;
    onCollapse: (path: string, collapsed: boolean) => void;
}

function Section({ item, collapsed, showSizeHint, isMarked, onCollapse, ...options }: Props) {
    const toggle = () => onCollapse(item.path, !collapsed);
    return (
        <View testID={isMarked ? 'marked-file' : undefined} style={[styles.section, isMarked && styles.marked]}>
            <DiffFileHeader file={item} collapsed={collapsed} onToggle={toggle} />
            {showSizeHint && (
                <Pressable role="button" onPress={toggle}>
                    <NoticeLine text={t('diff.tapToExpand', { count: item.additions + item.deletions })} />
                </Pressable>
            )}
            {!collapsed && (
                // The list reuses a section for other files. The key keeps the state of one file from the next.
                <Guard key={item.path} resetKey={item} fallback={(error) => <NoticeLine text={errorMessage(error)} />}>
                    <SectionBody item={item} {...options} />
                </Guard>
            )}
            {isMarked && <View style={styles.mark} />}
        </View>
    );
}

/** A collapsed file shows only its header, so only that is compared. */
function shownOf(props: Props): Props {
    const { path, kind, additions, deletions } = props.item;
    return props.collapsed ? { ...props, item: { path, kind, additions, deletions } } : props;
}

/**
 * One changed file. Its props are compared by value: if the list of files is built anew, only files that look different
 * render again.
 */
export const FileSection = memo(Section, (before, now) => deepEqual(shownOf(before), shownOf(now)));

const styles = StyleSheet.create(({ colors: { diff, divider } }) => ({
    section: {
        width: '100%',
        maxWidth: layout.maxWidth,
        alignSelf: 'center',
        borderBottomWidth: 1,
        borderBottomColor: divider,
    },
    marked: { backgroundColor: diff.hunkHeaderBg },
    // All headers have the background of `marked`, so a bar at the edge shows which file is meant.
    mark: { position: 'absolute', top: 0, left: 0, width: 3, height: 44, backgroundColor: diff.hunkHeaderText },
}));
