import { StyleSheet } from 'react-native-unistyles';
import { Item, type ItemProps } from '@/components/kit/list/Item';

/**
 * A row that shows the chosen value beside its title. The value may be several words long, so it gets up to three
 * lines.
 */
export function ValueItem(props: ItemProps) {
    return <Item {...props} detailLines={3} detailStyle={styles.value} />;
}

const styles = StyleSheet.create({ value: { fontSize: 15, letterSpacing: 0 } });
