import { Switch as PlatformSwitch, Pressable, type SwitchProps } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';

/** The on/off switch in the colours of the theme, whatever colours it is given. */
export function Switch(props: SwitchProps) {
    const { track, thumb } = useUnistyles().theme.colors.switch;
    const { value = false, disabled, onValueChange } = props;
    const colors = {
        trackColor: { false: track.inactive, true: track.active },
        ios_backgroundColor: track.inactive,
        thumbColor: thumb.active,
        // The browser's name for the colour of a thumb that is on.
        activeThumbColor: thumb.active,
    };
    return (
        // The switch is lower than a finger needs. This larger area catches presses that just miss it.
        <Pressable
            accessible={false}
            tabIndex={-1}
            disabled={disabled ?? false}
            style={[styles.target, disabled && styles.disabled]}
            onPress={(event) => {
                // In a browser a press on the switch itself bubbles up to here too.
                if (event.target === event.currentTarget) onValueChange?.(!value);
            }}
        >
            {/* The phone's switch ignores `aria-label`. */}
            <PlatformSwitch {...props} {...colors} accessibilityLabel={props['aria-label']} />
        </Pressable>
    );
}

const styles = StyleSheet.create({
    target: { minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
    disabled: { opacity: 0.5 },
});
