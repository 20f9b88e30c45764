import MaskedView from '@react-native-masked-view/masked-view';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Blur } from './Blur';
import type { HaloProps } from './Halo.types';
import { haloGeometry } from './haloGeometry';

/**
 * The mask is a white copy of the card, whose shadow makes the glow: the blur shows only through these. Leave out
 * `androidRenderingMode="software"`: the CPU draws the mask in any case, but with this it would also draw the whole
 * page, in every frame.
 */
export function Halo({ blurIntensity, borderRadius, dimColor, expansion }: HaloProps) {
    const { reach, glow } = haloGeometry(expansion);
    const all = (distance: number) => ({ top: distance, right: distance, bottom: distance, left: distance });
    const card = {
        position: 'absolute',
        ...all(reach),
        borderRadius,
        backgroundColor: '#FFFFFF',
        shadowColor: '#FFFFFF',
        shadowOffset: { width: 0, height: 0 },
        shadowOpacity: 1,
        shadowRadius: glow,
        boxShadow: `0 0 ${2 * glow}px rgba(255, 255, 255, 1)`,
    } as const;
    return (
        <MaskedView
            pointerEvents="none"
            style={{ position: 'absolute', ...all(-reach) }}
            maskElement={
                <View style={styles.mask}>
                    <View style={card} />
                </View>
            }
        >
            <Blur intensity={blurIntensity} material="ultraThin" otherwise={<View style={styles.veil} />} />
            <View style={[styles.dim, { backgroundColor: dimColor }]} />
        </MaskedView>
    );
}

const styles = StyleSheet.create((theme) => ({
    mask: { flex: 1, backgroundColor: 'transparent' },
    dim: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
    // Cards on a halo are translucent: without a blur the text under them must not mix with theirs.
    veil: { ...StyleSheet.absoluteFill, opacity: 0.92, backgroundColor: theme.colors.surface },
}));
