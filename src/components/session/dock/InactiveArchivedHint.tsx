/*
 * Offers one way to go on with the session: a resume button if `canResume` is true, otherwise a
 * command to copy if there is one, otherwise just the sentence. It keeps no state, since
 * SessionNotices.tsx passes in the values and the callback.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Text } from '@/components/kit/Text';
import type { ResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import { t } from '@/text/t';
import { ResumeCommandCopyBlock } from './ResumeCommandCopyBlock';

interface Props {
    /**
     * Puts the parts side by side and drops the sentence about the terminal to save height.
     * SessionNotices sets it for a window lower than 480, so 479 gives one row and 480 does not.
     */
    isOneRow: boolean;
    resumeCommandBlock: ResumeCommandBlock | null;
    canResume: boolean;
    /**
     * Also disables the button, so a second press cannot call `onResume` again meanwhile.
     */
    resuming: boolean;
    onResume: () => void;
}

/** For a session that nobody runs: how to go on with it, from here or else from the computer. */
export function InactiveArchivedHint({ isOneRow, resumeCommandBlock, canResume, resuming, onResume }: Props) {
    const command = canResume ? null : resumeCommandBlock;
    return (
        <View style={[styles.hint, isOneRow && styles.row]}>
            <View style={isOneRow && styles.words}>
                <Text style={styles.text}>{t('session.inactiveArchived')}</Text>
                {command && !isOneRow ? <Text style={styles.text}>{t('session.resumeFromTerminal')}</Text> : null}
            </View>
            {canResume ? (
                <RoundButton
                    size="normal"
                    title={t('sessionInfo.resumeSession')}
                    loading={resuming}
                    disabled={resuming}
                    style={resuming && styles.resuming}
                    onPress={onResume}
                />
            ) : null}
            {command ? <ResumeCommandCopyBlock isOneRow={isOneRow} resumeCommandBlock={command} /> : null}
        </View>
    );
}

/**
 * `row` comes after `hint` in the style list, so its paddings win: 0 instead of 12 above, 8
 * instead of 10 below.
 */
const styles = StyleSheet.create((theme) => ({
    hint: { gap: 10, paddingHorizontal: 8, paddingTop: 12, paddingBottom: 10 },
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        justifyContent: 'space-between',
        paddingTop: 0,
        paddingBottom: 8,
    },
    words: { flexShrink: 1 },
    text: { fontSize: 13, lineHeight: 18, color: theme.colors.agentEventText },
    resuming: { opacity: 0.6 },
}));
