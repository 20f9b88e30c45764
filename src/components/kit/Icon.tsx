import Ionicons from '@expo/vector-icons/Ionicons';
import Octicons from '@expo/vector-icons/Octicons';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';

export type IconName = keyof typeof Ionicons.glyphMap;
export type OcticonName = keyof typeof Octicons.glyphMap;

type IconProps = ({ font?: 'Ionicons'; name: IconName } | { font: 'Octicons'; name: OcticonName }) & {
    size: number;
    style?: StyleProp<TextStyle>;
};

const octiconFace = { fontFamily: Octicons.getFontFamily() };

const sizes = new Map<number, TextStyle>();

/** Returns the same object for the same size, so that the style runtime does not work it out again for each icon. */
function sized(size: number): TextStyle {
    if (!sizes.has(size)) sizes.set(size, { fontSize: size, lineHeight: size });
    return sizes.get(size)!;
}

/** An icon that screen readers skip. Its colour comes with the style, so a new theme redraws it without rendering. */
export function Icon({ font, name, size, style }: IconProps) {
    const isOcticon = font === 'Octicons';
    return (
        <Text
            aria-hidden
            allowFontScaling={false}
            selectable={false}
            style={[styles.glyph, isOcticon && octiconFace, sized(size), style]}
        >
            {String.fromCodePoint(Number(isOcticon ? Octicons.glyphMap[name] : Ionicons.glyphMap[name]))}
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
