/*
 * Draws a trigger and, once it is pressed, a menu in a modal beside it. `place` is both the menu's
 * position and the sign that it is open: `open` measures the trigger and sets it, `close` clears
 * it. The place is worked out once for each opening and does not follow a later resize.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { Modal, Pressable, ScrollView, type View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { AnimatedClickAwayBackdrop } from '../glass/backdrops';
import { AnimatedPopup } from '../motion/AnimatedPopup';
import { Text } from '../Text';
import type { DropdownMenuProps } from './DropdownMenu.types';

const MARGIN = 8;
/**
 * Used by the style and by `placeMenu`, which must agree for the menu to stay inside the window.
 */
const MENU_WIDTH = 260;

/** Below the trigger, or above it where there is more room. */
function placeMenu({ left, top, bottom }: DOMRect) {
    // One margin lies between trigger and menu, the other between menu and window edge.
    const room = { below: window.innerHeight - bottom - 2 * MARGIN, above: top - 2 * MARGIN };
    // 240 points below are enough, even with more room above. In a window 800 high, a trigger from
    // 600 to 640 leaves 144 below and 584 above, so the menu goes above.
    const isBelow = room.below >= Math.min(room.above, 240);
    // A trigger near the right edge has its menu moved left: at 300 in a window 400 wide, the menu
    // starts at 132. In a very narrow window the left margin wins.
    return {
        left: Math.max(MARGIN, Math.min(left, window.innerWidth - MENU_WIDTH - MARGIN)),
        maxHeight: isBelow ? room.below : room.above,
        ...(isBelow ? { top: bottom + MARGIN } : { bottom: window.innerHeight - top + MARGIN }),
    };
}

/** Moves the focus with the arrow keys. After the last item comes the first, and before the first the last. */
function moveFocus(event: KeyboardEvent<HTMLElement>): void {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!step) return;
    // Keeps the arrow key from also scrolling the list. Other keys have returned before this and
    // keep their effect.
    event.preventDefault();
    // Read anew at each key press, in the order of the page. Disabled items are left out, so the
    // focus skips them.
    const items = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=menuitem]:not([aria-disabled=true])')];
    const current = items.indexOf(document.activeElement as HTMLElement);
    // Without a focused item, the arrow up begins at the end.
    const next = current < 0 && step < 0 ? -1 : (current + step) % items.length;
    // With three items, down from the last gives 3 % 3 = 0, and up from the first gives -1, which
    // `at` counts from the end. With no item to focus, nothing happens.
    items.at(next)?.focus();
}

/** The browser has no drop-down menu of its own that takes any trigger. */
export function DropdownMenu({ items, onChoose, children, label, style }: DropdownMenuProps) {
    const trigger = useRef<View>(null);
    const [place, setPlace] = useState<ReturnType<typeof placeMenu>>();
    const open = () => setPlace(placeMenu((trigger.current as unknown as HTMLElement).getBoundingClientRect()));
    const close = () => setPlace(undefined);
    return (
        <>
            <Pressable
                ref={trigger}
                role="button"
                aria-label={label}
                aria-expanded={!!place}
                style={style}
                onPress={open}
            >
                {children}
            </Pressable>
            {place ? (
                <Modal transparent aria-label={label} onRequestClose={close}>
                    <AnimatedPopup style={[styles.menu, place]}>
                        <ScrollView role="menu" {...{ onKeyDown: moveFocus }}>
                            {items.map(({ key, text, isDisabled }) => (
                                <Pressable
                                    key={key}
                                    role="menuitem"
                                    disabled={isDisabled}
                                    style={({ pressed }) => [styles.item, pressed && styles.pressed]}
                                    onPress={() => {
                                        close();
                                        onChoose(key);
                                    }}
                                >
                                    <Text style={[styles.text, isDisabled && styles.disabled]}>{text}</Text>
                                </Pressable>
                            ))}
                        </ScrollView>
                    </AnimatedPopup>
                    <AnimatedClickAwayBackdrop onPress={close} />
                </Modal>
            ) : null}
        </>
    );
}

/**
 * `place` adds the left edge, the greatest height and either top or bottom to `menu`. Items beyond
 * that height are reached by scrolling.
 */
const styles = StyleSheet.create((theme) => ({
    menu: {
        position: 'absolute',
        zIndex: 1,
        width: MENU_WIDTH,
        overflow: 'hidden',
        borderRadius: 8,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
        boxShadow: '0 4px 16px rgba(0, 0, 0, 0.25)',
    },
    item: {
        minHeight: 44,
        justifyContent: 'center',
        paddingHorizontal: 16,
        paddingVertical: 10,
        // The focus ring lies inside the item, because the menu would cut it off outside.
        _web: { outlineOffset: -5 },
    },
    pressed: { backgroundColor: theme.colors.surfacePressed },
    text: { fontSize: 16, color: theme.colors.text },
    disabled: { opacity: 0.5 },
}));
