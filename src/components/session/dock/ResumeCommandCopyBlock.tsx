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

export function ResumeCommandCopyBlock({ resumeCommandBlock }: { resumeCommandBlock: ResumeCommandBlock }) {
    const { lines, copyText } = resumeCommandBlock;
    const [isCopied, showCopied] = useBriefly(COPIED_MS);
    const copy = () =>
        clipboard.writeText(copyText).then(showCopied, (error) => console.error('Failed to copy:', error));
    return (
        <Pressable
            role="button"
            aria-label={`${t(isCopied ? 'common.copied' : 'common.copy')}: ${copyText}`}
            style={styles.block}
            onPress={copy}
        >
            <Text numberOfLines={MOST_LINES} style={styles.lines}>
                {lines.join('\n')}
            </Text>
            <Icon
                name={isCopied ? 'checkmark' : 'copy-outline'}
                size={16}
                style={isCopied ? styles.done : styles.icon}
            />
        </Pressable>
    );
}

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
    lines: { ...Typography.mono(), flex: 1, fontSize: 13, lineHeight: 18, color: theme.colors.text },
    icon: { color: theme.colors.textSecondary },
    done: { color: '#30D158' },
}));
