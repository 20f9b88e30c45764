/*
 * Sets glass panels with different props in a row over a coloured bar, so that the way each one
 * treats what lies behind it can be compared.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MobileGlassSurface, type MobileGlassSurfaceProps } from '@/components/kit/glass/MobileGlassSurface';
import { Text } from '@/components/kit/Text';

/**
 * Each key is the caption and the React key of its panel. 'Plain' passes nothing and so shows the
 * defaults of the component.
 */
const surfaces: Record<string, MobileGlassSurfaceProps> = {
    Plain: {},
    Liquid: { interactive: true },
    Static: { nativeEffect: true, material: 'static' },
    Frosted: { nativeEffect: true, material: 'frosted' },
    Off: { enabled: false },
};

/**
 * The bar comes first among the children, so the panels paint over it. For the static material the
 * round style follows the panel style, and must, because the later entry wins: height 68 replaces
 * 80, which with the width of 68 and a radius of 34 makes a circle.
 */
export function GlassSection() {
    return (
        <View style={styles.row}>
            <View style={styles.behind} />
            {Object.entries(surfaces).map(([name, props]) => (
                <MobileGlassSurface
                    key={name}
                    {...props}
                    style={[styles.panel, props.material === 'static' && styles.round]}
                >
                    <Text style={styles.name}>{name}</Text>
                </MobileGlassSurface>
            ))}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    behind: { position: 'absolute', top: 8, left: 0, right: 0, height: 20, backgroundColor: theme.colors.accent },
    panel: {
        width: 68,
        height: 80,
        borderRadius: 14,
        overflow: 'hidden',
        alignItems: 'center',
        justifyContent: 'center',
    },
    // A static surface has the sheen of a round control, so it is shown as one.
    round: { height: 68, borderRadius: 34 },
    name: { fontSize: 13, color: theme.colors.text },
}));
