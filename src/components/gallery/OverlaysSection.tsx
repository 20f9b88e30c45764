/*
 * Tries out the pieces that lie over other content or move in and out: a popup with backdrop and
 * halo, a fade and a collapsible. Three buttons flip three independent flags. The popup is handed
 * to BlurStage as the layer above a page of text, and it closes by its button or by a press on the
 * backdrop. The other two are shown below the stage.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { BlurStage } from '@/components/kit/glass/Blur';
import { AnimatedClickAwayBackdrop } from '@/components/kit/glass/backdrops';
import { LocalBlurHalo } from '@/components/kit/glass/LocalBlurHalo';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { AnimatedCollapsible } from '@/components/kit/motion/AnimatedCollapsible';
import { AnimatedFade } from '@/components/kit/motion/AnimatedFade';
import { AnimatedPopup } from '@/components/kit/motion/AnimatedPopup';
import { Text } from '@/components/kit/Text';

/**
 * Twelve copies of a sentence of 48 characters make 576, enough text to lie behind the popup.
 */
const page = 'The agent changed four files and ran the tests. '.repeat(12);

export function OverlaysSection() {
    // Starts open, so the blur and the halo can be seen without a press.
    const [isPopupOpen, setPopupOpen] = useState(true);
    const [isFadeVisible, setFadeVisible] = useState(true);
    // Unlike the fade, which stays mounted and gets a visible prop, the collapsible is mounted
    // when this turns true and removed when it turns false. Its content starts afresh at each
    // opening.
    const [isOpen, setOpen] = useState(false);
    // The backdrop comes before the popup, so the popup lies on top and a press on the card does
    // not land on the backdrop. Swapping them would let the backdrop cover the card. The element
    // is created on each draw, but mounts only while it is passed to the stage.
    const popup = (
        <>
            <AnimatedClickAwayBackdrop onPress={() => setPopupOpen(false)} />
            <AnimatedPopup style={styles.popup}>
                <LocalBlurHalo borderRadius={24} expansion={14} />
                <MobileGlassSurface nativeEffect style={styles.card}>
                    <Text style={styles.text}>Popup with halo</Text>
                    <Text style={styles.text}>Tap beside it to close</Text>
                </MobileGlassSurface>
            </AnimatedPopup>
        </>
    );
    // BlurStage stays mounted and gets null while the popup is closed, so the page text below is
    // not mounted anew when the popup opens.
    return (
        <View style={styles.list}>
            <View style={styles.stage}>
                <BlurStage over={isPopupOpen ? popup : null}>
                    <Text style={styles.text}>{page}</Text>
                </BlurStage>
            </View>
            <View style={styles.row}>
                <RoundButton title="Popup" size="small" onPress={() => setPopupOpen(!isPopupOpen)} />
                <RoundButton title="Fade" size="small" onPress={() => setFadeVisible(!isFadeVisible)} />
                <RoundButton title="Collapsible" size="small" onPress={() => setOpen(!isOpen)} />
            </View>
            <AnimatedFade visible={isFadeVisible}>
                <Text style={styles.text}>Fades, and keeps its place</Text>
            </AnimatedFade>
            {isOpen ? (
                <AnimatedCollapsible style={styles.collapsible}>
                    <Text style={styles.text}>{page}</Text>
                </AnimatedCollapsible>
            ) : null}
        </View>
    );
}

/**
 * The popup is placed absolutely within the stage, which has a fixed height of 260 and clips what
 * goes beyond it. The card's radius of 24 equals the borderRadius given to the halo; change both
 * together, or the halo no longer follows the corners.
 */
const styles = StyleSheet.create((theme) => ({
    list: { gap: 16 },
    stage: { height: 260, overflow: 'hidden' },
    row: { flexDirection: 'row', gap: 12 },
    popup: { position: 'absolute', top: 70, left: 60, width: 220 },
    card: {
        gap: 8,
        padding: 20,
        borderRadius: 24,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.border,
        overflow: 'hidden',
        backgroundColor: theme.colors.glass.backgroundStrong,
    },
    collapsible: { padding: 16, borderRadius: 14, backgroundColor: theme.colors.surface },
    text: { fontSize: 16, lineHeight: 22, color: theme.colors.text },
}));
