/*
 * Draws the brand mark with the app's name beside it, both in the color that the caller passes.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { OmbrixBrandMark } from '@/components/kit/marks/OmbrixBrandMark';
import { Text } from '@/components/kit/Text';
import { build } from '@/constants/build';
import { Typography } from '@/constants/Typography';

export function SettingsBrandLogo({ color }: { color: string }) {
    // `accessible` joins the mark and the word into one element, so a screen reader announces the
    // name once, as an image.
    return (
        <View accessible role="img" aria-label={build.name} style={styles.row}>
            <OmbrixBrandMark color={color} width={69} />
            <Text style={[styles.word, { color }]}>{build.name}</Text>
        </View>
    );
}

const styles = StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    word: { ...Typography.logo(), fontSize: 28, lineHeight: 34, letterSpacing: 2 },
});
