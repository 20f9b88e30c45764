/*
 * Draws one line of sample text in each typeface, with characters that are easily confused, such
 * as 0 and O or 1, l and I, and some with accents.
 */
import { Text, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';

/**
 * The key is both the label and the React key. The face comes after the sample style in the style
 * array, so it wins where both set a property.
 */
const faces = {
    'Default regular': Typography.default(),
    'Default italic': Typography.default('italic'),
    'Default semi-bold': Typography.default('semiBold'),
    'Mono regular': Typography.mono(),
    'Mono italic': Typography.mono('italic'),
    'Mono semi-bold': Typography.mono('semiBold'),
    Logo: Typography.logo(),
};

export function TypeSection() {
    return (
        <View style={styles.list}>
            {Object.entries(faces).map(([name, face]) => (
                <Text key={name} style={[styles.sample, face]}>
                    {name}: 0O 1lI {'{}'} ńçß
                </Text>
            ))}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    list: { gap: 8 },
    sample: { fontSize: 17, color: theme.colors.text },
}));
