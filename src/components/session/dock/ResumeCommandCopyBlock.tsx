/*
 * Shows a resume command in a block that copies it when pressed. What is seen comes from `lines`
 * and may be cut, while the clipboard and the accessibility label take `copyText`. After a
 * successful copy, `isCopied` switches both the icon and the label.
 */
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { COPIED_MS, useBriefly } from '@/hooks/useBriefly';
import { clipboard } from '@/platform/input/clipboard';
import type { ResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import { t } from '@/text/t';

/**
 * The command may contain a path of any length, and the composer needs room below it. A press copies the whole command.
 */
const MOST_LINES = 6;

interface Props {
    resumeCommandBlock: ResumeCommandBlock;
    /** Shows one line beside other words. */
    isOneRow: boolean;
}

export function ResumeCommandCopyBlock({ resumeCommandBlock, isOneRow }: Props) {
    const { lines, copyText } = resumeCommandBlock;
    const [isCopied, showCopied] = useBriefly(COPIED_MS);
    // The check mark waits for the clipboard: `showCopied` runs only when the write has succeeded.
    // A failed write is logged and does not trigger it.
    const copy = () =>
        clipboard.writeText(copyText).then(showCopied, (error) => console.error('Failed to copy:', error));
    // One row shows only the last entry of `lines`: of three entries, the third. Otherwise they
    // are joined and cut after six displayed lines, wrapped ones included.
    return (
        <Pressable
            role="button"
            aria-label={`${t(isCopied ? 'common.copied' : 'common.copy')}: ${copyText}`}
            style={[styles.block, isOneRow && styles.beside]}
            onPress={copy}
        >
            <Text numberOfLines={isOneRow ? 1 : MOST_LINES} style={styles.lines}>
                {isOneRow ? lines.at(-1) : lines.join('\n')}
            </Text>
            <Icon
                name={isCopied ? 'checkmark' : 'copy-outline'}
                size={16}
                style={isCopied ? styles.done : styles.icon}
            />
        </Pressable>
    );
}

/**
 * `beside` takes the width that the words leave, but asks for at least 160. In `lines`, `minWidth:
 * 0` lets a long command shrink, so that the icon keeps its place.
 */
const styles = StyleSheet.create((theme) => ({
    block: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 10,
        minHeight: 48,
        paddingHorizontal: 14,
        paddingVertical: 10,
        borderWidth: 1,
        borderRadius: 14,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surfaceHigh,
    },
    beside: { flex: 1, minWidth: 160, minHeight: 44, paddingVertical: 4 },
    lines: { ...Typography.mono(), flex: 1, minWidth: 0, fontSize: 13, lineHeight: 18, color: theme.colors.text },
    icon: { color: theme.colors.textSecondary },
    done: { color: '#30D158' },
}));
