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
        // What the browser calls the thumb that is on.
        activeThumbColor: thumb.active,
    };
    return (
        // Catches the thumb that misses the switch, which is lower than a thumb needs.
        <Pressable
            accessible={false}
            tabIndex={-1}
            disabled={disabled ?? false}
            style={[styles.target, disabled && styles.disabled]}
            onPress={(event) => {
                // A press on the switch itself passes through here too, in the browser.
                if (event.target === event.currentTarget) onValueChange?.(!value);
            }}
        >
            {/* On the phone it does not know `aria-label`. */}
            <PlatformSwitch {...props} {...colors} accessibilityLabel={props['aria-label']} />
        </Pressable>
    );
}

const styles = StyleSheet.create({
    target: { minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
    disabled: { opacity: 0.5 },
});
