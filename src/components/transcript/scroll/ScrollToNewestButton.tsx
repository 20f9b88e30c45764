/*
 * Draws a round button over the list whenever the tracker says that it is wanted, and hands each
 * press to the tracker. The button holds no state of its own.
 */
import { useDeferredValue, useSyncExternalStore } from 'react';
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { t } from '@/text/t';
import type { ScrollTracker } from './scrollTracker';

/** Shows once the reader has scrolled away from the newest entry, or while a request waits below. */
export function ScrollToNewestButton({ tracker, bottom }: { tracker: ScrollTracker; bottom: number }) {
    // The snapshot is a boolean, so scrolling draws the button again only when the answer changes.
    // That change is then deferred, and gives way to more urgent drawing. `subscribe` is passed
    // without its tracker, as is `goOn` below, so both must work without `this`.
    const isShown = useDeferredValue(useSyncExternalStore(tracker.subscribe, () => tracker.showsButton()));
    if (!isShown) return null;
    return (
        <Pressable
            role="button"
            aria-label={t('message.scrollToNewest')}
            style={({ pressed }) => [styles.button, pressed && styles.pressed, { bottom }]}
            onPress={tracker.goOn}
        >
            <Icon name="arrow-down" size={20} />
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    button: {
        position: 'absolute',
        alignSelf: 'center',
        alignItems: 'center',
        justifyContent: 'center',
        width: 44,
        height: 44,
        borderWidth: StyleSheet.hairlineWidth,
        borderRadius: 22,
        borderColor: theme.colors.divider,
        backgroundColor: theme.dark ? theme.colors.surfaceHighest : theme.colors.surface,
        boxShadow: '0 2px 8px rgba(0, 0, 0, 0.16)',
    },
    pressed: { backgroundColor: theme.colors.surfacePressed },
}));
