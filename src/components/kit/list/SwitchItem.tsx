import { StyleSheet } from 'react-native-unistyles';
import { Switch } from '../buttons/Switch';
import { Item, type ItemProps } from './Item';

interface SwitchItemProps extends Pick<ItemProps, 'title' | 'subtitle' | 'icon' | 'showDivider'> {
    value: boolean;
    onValueChange: (value: boolean) => void;
}

/** A row with a switch, which bears the row's title as its name. What the switch does is never cut short. */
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

// The switch brings room for the thumb with it.
const styles = StyleSheet.create({ low: { paddingVertical: 10 } });
