/*
 * Wraps content so that a long press opens a small copy menu beside it. The press measures the
 * wrapper in the window, and the result is stored with the text as the menu state. While that
 * state is set, a modal is shown, placed from the measured anchor; copying, cancelling or a
 * request to close clears it.
 */
import { type ReactNode, useRef, useState } from 'react';
import { Keyboard, Modal, Pressable, type StyleProp, type View, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { AnimatedPopup } from '@/components/kit/motion/AnimatedPopup';
import { Text } from '@/components/kit/Text';
import { HoldAround } from '@/components/markdown/holdAround';
import { hapticsLight } from '@/platform/input/haptics';
import { t } from '@/text/t';
import { COPY_MENU, type CopyMenuAnchor, placeCopyMenu } from './copyMenuPlace';
import { copyMessage } from './copyMessage';

/**
 * A finger lifted after 300 ms is a tap and puts the keyboard away; one that rests for 400 ms
 * opens the menu.
 */
const HOLD_MS = 400;

interface Props {
    text: string;
    style?: StyleProp<ViewStyle>;
    children: ReactNode;
}

/** Offers to copy its text when a finger rests on it. */
export function LongPressCopyable({ text, style, children }: Props) {
    const area = useRef<View>(null);
    // Keeps the text as well: the list may reuse this view for another message while the menu is open.
    const [menu, setMenu] = useState<{ anchor: CopyMenuAnchor; text: string } | null>(null);
    // The long press, the accessibility action and HoldAround all share this function. Without a
    // mounted view it does nothing.
    const open = () =>
        area.current?.measureInWindow((x, y, width, height) => {
            // Set only once the measurement has arrived, so the menu never renders without an
            // anchor.
            setMenu({ anchor: { x, y, width, height }, text });
            hapticsLight();
        });
    return (
        <>
            <Pressable
                ref={area}
                role="group"
                accessibilityActions={[{ name: 'longpress', label: t('common.copy') }]}
                delayLongPress={HOLD_MS}
                style={style}
                onAccessibilityAction={open}
                onLongPress={open}
                // A tap on a message does what it does in the rest of the list: it puts the keyboard away.
                onPress={Keyboard.dismiss}
            >
                <HoldAround value={open}>{children}</HoldAround>
            </Pressable>
            {menu ? <CopyMenu {...menu} onClose={() => setMenu(null)} /> : null}
        </>
    );
}

function CopyMenu({ anchor, text, onClose }: { anchor: CopyMenuAnchor; text: string; onClose: () => void }) {
    // The anchor stays as it was measured, while the dimensions are read at each rendering.
    const place = placeCopyMenu(anchor, useLayoutDimensions());
    const copy = () => {
        // Closes first and does not wait for the copying. The text is this component's own prop,
        // so clearing the menu state does not lose it.
        onClose();
        void copyMessage(text);
    };
    // On Android, the back button arrives as onRequestClose and closes the menu without copying.
    return (
        <Modal visible transparent statusBarTranslucent navigationBarTranslucent onRequestClose={onClose}>
            {/* Before the backdrop, so that a screen reader finds it first; `zIndex` keeps it above. */}
            <AnimatedPopup exitImmediately style={{ position: 'absolute', zIndex: 1, ...place }}>
                <Pressable
                    role="button"
                    aria-label={t('common.copy')}
                    style={({ pressed }) => [styles.entry, pressed && styles.pressed]}
                    onPress={copy}
                >
                    <Icon name="copy-outline" size={18} />
                    <Text style={styles.label}>{t('common.copy')}</Text>
                </Pressable>
            </AnimatedPopup>
            <Pressable role="button" aria-label={t('common.cancel')} style={styles.backdrop} onPress={onClose} />
        </Modal>
    );
}

/**
 * The entry takes its size from COPY_MENU, which comes from the same module as placeCopyMenu. The
 * height is only a minimum, so a label that wraps can make the entry taller.
 */
const styles = StyleSheet.create((theme) => ({
    backdrop: { flex: 1 },
    entry: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 10,
        width: COPY_MENU.width,
        minHeight: COPY_MENU.height,
        paddingHorizontal: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderRadius: 14,
        borderColor: theme.colors.divider,
        backgroundColor: theme.dark ? theme.colors.surfaceHighest : theme.colors.surface,
        boxShadow: '0 4px 16px rgba(0, 0, 0, 0.18)',
    },
    pressed: { backgroundColor: theme.colors.surfacePressed },
    label: { flexShrink: 1, fontSize: 16, color: theme.colors.text },
}));
