/*
 * Draws a row of equally wide buttons that acts as a radio group. It keeps no state: a press only
 * reports its key to `onChoose`, and the highlight moves once the parent passes that key back as
 * `chosen`.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

interface Props<Key> {
    /**
     * Must be distinct, because they also serve as React keys.
     */
    keys: readonly Key[];
    labelOf: (key: Key) => string;
    /**
     * A value that is not among `keys` leaves every button unchecked.
     */
    chosen: Key;
    /**
     * Also called when the button that is already chosen is pressed.
     */
    onChoose: (key: Key) => void;
}

/** Buttons side by side, of which one is chosen. */
export function Segments<Key extends string>({ keys, labelOf, chosen, onChoose }: Props<Key>) {
    return (
        <View role="radiogroup" style={styles.row}>
            {keys.map((key) => (
                <Pressable
                    key={key}
                    role="radio"
                    aria-checked={key === chosen}
                    style={[styles.segment, key === chosen && styles.chosen]}
                    onPress={() => onChoose(key)}
                >
                    <Text style={[styles.label, key === chosen && styles.chosenLabel]}>{labelOf(key)}</Text>
                </Pressable>
            ))}
        </View>
    );
}

const styles = StyleSheet.create(({ colors }) => ({
    row: { flexDirection: 'row', gap: 4, padding: 4 },
    segment: { flex: 1, minHeight: 44, padding: 4, alignItems: 'center', justifyContent: 'center', borderRadius: 10 },
    chosen: { backgroundColor: colors.switch.track.active },
    label: { ...Typography.default('semiBold'), fontSize: 14, textAlign: 'center', color: colors.text },
    chosenLabel: { color: '#FFFFFF' },
}));
