import { Text, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';

export default function Home() {
    return (
        <View style={styles.page}>
            <Text style={styles.title}>Ombrix</Text>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: theme.colors.groupped.background },
    title: { color: theme.colors.text, fontSize: 40 },
}));
