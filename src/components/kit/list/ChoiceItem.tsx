import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '../Icon';
import { Item, type ItemProps } from './Item';

interface ChoiceItemProps extends Pick<ItemProps, 'title' | 'subtitle' | 'icon' | 'showDivider' | 'style'> {
    checked: boolean;
    onPress: () => void;
}

/** One of several rows of which one is chosen. The others keep the check mark's place free. */
export function ChoiceItem(props: ChoiceItemProps) {
    const mark = props.checked ? <Icon name="checkmark-circle" size={22} style={styles.mark} /> : null;
    return <Item {...props} rightElement={<View style={styles.place}>{mark}</View>} />;
}

const styles = StyleSheet.create((theme) => ({
    place: { width: 24, height: 24, alignItems: 'center', justifyContent: 'center' },
    mark: { color: theme.colors.accent },
}));
