/*
 * Draws a centred notice whose text goes unchanged to `PiecewiseText`, while the stylesheet takes
 * its colour from the theme, so that the line follows a change of theme.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Typography } from '@/constants/Typography';

/** A grey line between the messages. */
export function Notice({ text }: { text: string }) {
    return (
        <View style={styles.place}>
            <PiecewiseText text={text} style={styles.text} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    place: { margin: 8 },
    text: {
        ...Typography.default(),
        fontSize: 14,
        lineHeight: 20,
        textAlign: 'center',
        color: theme.colors.agentEventText,
    },
}));
