/*
 * Draws one open panel as a chip: a wide button that selects it, and over its right end a small
 * button that closes it. Hover and focus are kept apart in two states, and either one is enough to
 * show the close button. That button stays mounted while invisible, so the keyboard can still
 * reach it and thereby reveal it. It lies over the label with a gradient behind it, so showing it
 * does not change the chip's width.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { useState } from 'react';
import { type GestureResponderEvent, Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';
import { IconButton } from '../IconButton';
import { PANELS, type SidebarPanelKey } from './panels';

interface PanelChipProps {
    panel: SidebarPanelKey;
    isActive: boolean;
    onSelect: () => void;
    /**
     * The press event is passed on as it comes from the button, so the parent can wrap the handler
     * with one that needs the event.
     */
    onClose: (press: GestureResponderEvent) => void;
}

/**
 * Its close button shows under a mouse pointer or with the keyboard's focus. While it is invisible, it takes no tap.
 */
export function PanelChip({ panel, isActive, onSelect, onClose }: PanelChipProps) {
    const { colors } = useUnistyles().theme;
    // A touch does not count as hovering. Otherwise a finger that lands on the right end of the
    // chip would bring up the close button in the very place where it is tapping.
    const [isHovered, setHovered] = useState(false);
    const [isCloseFocused, setCloseFocused] = useState(false);
    // Without the focus half, someone moving by keyboard would land on a button they cannot see.
    const isCloseShown = isHovered || isCloseFocused;
    // The gradient appends two digits of alpha to this colour, so both theme colours have to be
    // written as six hex digits: `#202020` becomes `#20202000`, which is fully transparent. A name
    // or an rgb() value would give an invalid colour.
    const fill = isActive ? colors.surfaceSelected : colors.header.background;
    const tone = { color: isActive ? colors.text : colors.textSecondary };
    return (
        <View
            style={[styles.chip, { backgroundColor: fill }]}
            onPointerEnter={({ nativeEvent }) => setHovered(nativeEvent.pointerType !== 'touch')}
            onPointerLeave={() => setHovered(false)}
        >
            <Pressable role="button" aria-current={isActive} style={styles.select} onPress={onSelect}>
                <Icon font="Octicons" name={PANELS[panel].icon} size={13} style={tone} />
                <Text numberOfLines={1} style={[styles.label, tone]}>
                    {t(PANELS[panel].label)}
                </Text>
            </Pressable>
            <View pointerEvents={isCloseShown ? 'auto' : 'none'} style={[styles.end, !isCloseShown && styles.unseen]}>
                <LinearGradient
                    colors={[`${fill}00`, fill]}
                    start={{ x: 0, y: 0 }}
                    end={{ x: 1, y: 0 }}
                    locations={[0, 0.25]}
                    style={StyleSheet.absoluteFill}
                />
                <IconButton
                    icon="x"
                    label={t('files.closePanel')}
                    style={styles.close}
                    onFocus={() => setCloseFocused(true)}
                    onBlur={() => setCloseFocused(false)}
                    onPress={onClose}
                />
            </View>
        </View>
    );
}

const styles = StyleSheet.create({
    chip: { flexShrink: 1, borderRadius: 10, overflow: 'hidden' },
    select: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 5,
        height: 44,
        paddingHorizontal: 8,
        _web: { outlineOffset: -2 },
    },
    label: { flexShrink: 1, fontSize: 13 },
    end: { position: 'absolute', top: 0, right: 0 },
    // Only a mouse uses this button, so it can be narrow. The middle of the chip still selects the panel.
    close: { width: 30, _web: { outlineOffset: -2 } },
    unseen: { opacity: 0 },
});
