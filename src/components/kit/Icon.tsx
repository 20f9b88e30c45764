import Ionicons from '@expo/vector-icons/Ionicons';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';

export type IconName = keyof typeof Ionicons.glyphMap;

interface IconProps {
    name: IconName;
    size: number;
    style?: StyleProp<TextStyle>;
}

/** An icon that only pleases the eye. Its colour comes with the style, so a new theme redraws it without rendering. */
export function Icon({ name, size, style }: IconProps) {
    return (
        <Text
            aria-hidden
            allowFontScaling={false}
            selectable={false}
            style={[styles.glyph, { fontSize: size, lineHeight: size }, style]}
        >
            {String.fromCodePoint(Number(Ionicons.glyphMap[name]))}
        </Text>
    );
}

const styles = StyleSheet.create((theme) => ({
    glyph: {
        fontFamily: Ionicons.getFontFamily(),
        fontWeight: 'normal',
        fontStyle: 'normal',
        color: theme.colors.text,
    },
}));
