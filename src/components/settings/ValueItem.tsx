import { StyleSheet } from 'react-native-unistyles';
import { Item, type ItemProps } from '@/components/kit/list/Item';

/** A row whose detail is what is chosen. It may be several words, and has to be read whole. */
export function ValueItem(props: ItemProps) {
    return <Item {...props} detailLines={3} detailStyle={styles.value} />;
}

const styles = StyleSheet.create({ value: { fontSize: 15, letterSpacing: 0 } });
