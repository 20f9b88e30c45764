import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';

/** A grey line between the messages. */
export function Notice({ text }: { text: string }) {
    return <Text style={styles.notice}>{text}</Text>;
}

const styles = StyleSheet.create((theme) => ({
    notice: { margin: 8, fontSize: 14, lineHeight: 20, textAlign: 'center', color: theme.colors.agentEventText },
}));
