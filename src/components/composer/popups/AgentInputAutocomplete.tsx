/*
 * Shows suggestions as a scrolling list in a floating panel and reports which row was pressed. The
 * caller owns the selection: `selectedIndex` comes in as a prop, marks a row and moves the list,
 * while a press does nothing but call `onSelect`.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { type GestureResponderEvent, Pressable, type ScrollView } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { FloatingOverlay } from './FloatingOverlay';

export const AUTOCOMPLETE_MAX_HEIGHT = 320;

interface Props {
    suggestions: readonly ReactNode[];
    /**
     * When left out it becomes -1, which marks no row and leaves the scroll position alone.
     */
    selectedIndex?: number;
    onSelect: (index: number, press: GestureResponderEvent) => void;
    /**
     * Serves both as the height of each row and as the step for scrolling, so the two cannot drift
     * apart.
     */
    itemHeight: number;
    maxHeight?: number;
}

/** Rows to choose from while typing. The marked one is scrolled to the top. */
export function AgentInputAutocomplete(props: Props) {
    const { suggestions, selectedIndex = -1, onSelect, itemHeight, maxHeight = AUTOCOMPLETE_MAX_HEIGHT } = props;
    const list = useRef<ScrollView>(null);
    useEffect(() => {
        // Rows are stacked without gaps, so with a height of 48 the row at index 3 starts at y =
        // 144.
        if (selectedIndex >= 0) list.current?.scrollTo({ y: selectedIndex * itemHeight, animated: false });
    }, [selectedIndex, itemHeight]);

    // Has to stay below the hooks, which React needs in the same order on each render. Without
    // rows no scroll view is mounted, hence the `?.` in the effect.
    if (suggestions.length === 0) return null;
    return (
        <FloatingOverlay isTranslucent showScrollIndicator maxHeight={maxHeight} scrollRef={list}>
            {suggestions.map((suggestion, index) => (
                <Pressable
                    // biome-ignore lint/suspicious/noArrayIndexKey: a row holds no state, and each keystroke refills them all
                    key={index}
                    role="button"
                    aria-current={index === selectedIndex}
                    style={({ pressed }) => [
                        { height: itemHeight },
                        index === selectedIndex && styles.selected,
                        pressed && styles.pressed,
                    ]}
                    onPress={(press) => onSelect(index, press)}
                >
                    {suggestion}
                </Pressable>
            ))}
        </FloatingOverlay>
    );
}

/**
 * `pressed` follows `selected` in a row's style list, so its background wins while the marked row
 * is held down.
 */
const styles = StyleSheet.create((theme) => ({
    selected: { backgroundColor: theme.colors.surfaceSelected },
    pressed: { backgroundColor: theme.colors.surfacePressed },
}));
