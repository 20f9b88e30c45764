import { StyleSheet } from 'react-native-unistyles';
import { Switch } from '../buttons/Switch';
import { Item, type ItemProps } from './Item';

interface SwitchItemProps extends Pick<ItemProps, 'title' | 'subtitle' | 'icon' | 'showDivider'> {
    value: boolean;
    onValueChange: (value: boolean) => void;
}

/**
 * A row with a switch. A screen reader calls the switch by the row's title. The subtitle is never cut short, because it
 * says what the switch does.
 */
export function SwitchItem({ value, onValueChange, ...row }: SwitchItemProps) {
    return (
        <Item
            {...row}
            titleLines={3}
            subtitleLines={0}
            style={!row.subtitle && styles.low}
            rightElement={<Switch aria-label={row.title} value={value} onValueChange={onValueChange} />}
        />
    );
}

// The switch's own touch area already makes the row high enough.
const styles = StyleSheet.create({ low: { paddingVertical: 10 } });
