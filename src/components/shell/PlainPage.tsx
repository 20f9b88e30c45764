import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';

/** What a route shows until its screen is built. */
export function PlainPage({ title }: { title: string }) {
    return (
        <View style={styles.page}>
            <Text style={styles.title}>{title}</Text>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: {
        flex: 1,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: theme.colors.groupped.background,
    },
    title: { color: theme.colors.textSecondary, fontSize: 16 },
}));
