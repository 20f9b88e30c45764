/*
 * Draws a row with up to two buttons, one for the machine and one for the folder. A button appears
 * only if both its value and its press handler are given.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { hapticsLight } from '@/platform/input/haptics';
import { t } from '@/text/t';
import { SmallButton } from '../actions/SmallButton';
import type { PlaceProps } from '../agentInputProps';

/**
 * Wraps a handler without running it, so the result can be passed as `onPress`. The haptic comes
 * first, and `act` does not receive the press event.
 */
const withHaptics = (act: () => void) => () => {
    hapticsLight();
    act();
};

/** On which computer, and in which folder, the message will be worked on. */
export const AgentInputContextChips = memo(({ machineName, onMachineClick, currentPath, onPathClick }: PlaceProps) => {
    // `undefined` and `null` differ for the machine: `undefined` leaves its button out, while
    // `null` keeps it, labelled with the text for no available machines. An empty path counts as
    // none.
    if (machineName === undefined && !currentPath) return null;
    return (
        <View style={styles.box}>
            {machineName !== undefined && onMachineClick ? (
                <SmallButton
                    showsLabel
                    icon="desktop-outline"
                    label={machineName ?? t('agentInput.noMachinesAvailable')}
                    onPress={withHaptics(onMachineClick)}
                />
            ) : null}
            {currentPath && onPathClick ? (
                <SmallButton showsLabel icon="folder-outline" label={currentPath} onPress={withHaptics(onPathClick)} />
            ) : null}
        </View>
    );
});

const styles = StyleSheet.create((theme) => ({
    box: {
        pointerEvents: 'auto',
        flexDirection: 'row',
        marginBottom: 8,
        paddingHorizontal: 8,
        borderRadius: 16,
        backgroundColor: theme.colors.surfacePressed,
    },
}));
