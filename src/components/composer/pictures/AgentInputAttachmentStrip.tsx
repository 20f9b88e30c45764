/*
 * Draws the pictures that wait to be sent as a row of thumbnails that scrolls sideways, followed
 * by one spinner for each picture still being prepared. The pictures belong to the caller: a tap
 * on a remove button only passes the id to `onRemove`, and the thumbnail goes when a new `images`
 * list arrives. The one thing remembered between renders is the last removal, which keeps a double
 * tap from taking two pictures.
 */
import { Image } from 'expo-image';
import { useRef } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import type { ImagePickerItem } from '@/sync/outgoing';
import { t } from '@/text/t';
import { isDoubleTap } from '@/utils/input/doubleTap';
import { thumbhashPlaceholder } from '@/utils/thumbhash';

interface Props {
    images: readonly ImagePickerItem[];
    /** How many more pictures are on their way. */
    preparing?: number;
    onRemove?: (id: string) => void;
}

/**
 * How far a remove button sticks out at the top right of its thumbnail. The strip's margin and
 * padding use the same value, so that the button is not cut off.
 */
const OVERLAP = 6;
/**
 * Brings the button of 18 points to a touch area of 18 + 2 × 13 = 44.
 */
const TOUCH_MARGIN = 13;

export function AgentInputAttachmentStrip({ images, preparing = 0, onRemove }: Props) {
    // A ref, since nothing drawn depends on it. No picture has the place -1, so the first tap
    // always counts.
    const removed = useRef({ place: -1, since: 0 });
    // With nothing to show, the strip's margins take up no room either. The hook above has to run
    // before this return.
    if (images.length + preparing === 0) return null;

    // When a picture is removed, the next one moves to its place, where the second tap of a double tap would remove it
    // too.
    const remove = (id: string, place: number) => {
        // Only the same place is guarded. After the picture at place 1 is removed, a quick second
        // tap at place 1 is dropped, but a tap at place 0 counts at once.
        if (place === removed.current.place && isDoubleTap(removed.current.since)) return;
        // Noted only for a real removal, so an ignored tap does not prolong the wait.
        removed.current = { place, since: performance.now() };
        onRemove?.(id);
    };
    return (
        <HorizontalScrollView
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="always"
            style={strip}
            contentContainerStyle={content}
        >
            {images.map(({ id, uri, name, thumbhash }, place) => (
                <View key={id}>
                    <View style={styles.thumbnail}>
                        <Image
                            source={{ uri }}
                            accessibilityLabel={name}
                            placeholder={thumbhashPlaceholder(thumbhash)}
                            contentFit="cover"
                            transition={150}
                            style={picture}
                        />
                    </View>
                    <Pressable
                        role="button"
                        aria-label={`${t('common.delete')} ${name}`}
                        hitSlop={TOUCH_MARGIN}
                        style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
                        onPress={() => remove(id, place)}
                    >
                        <Icon name="close" size={10} style={styles.cross} />
                    </Pressable>
                </View>
            ))}
            {Array.from({ length: preparing }, (_, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
                <View key={at} style={[styles.thumbnail, styles.preparing]}>
                    <Spinner />
                </View>
            ))}
        </HorizontalScrollView>
    );
}

// A scroll view cuts off what reaches over its edge. So it is higher than its pictures, and has room for their remove
// buttons.
const strip = { flexGrow: 0, marginTop: -OVERLAP, marginBottom: 8, marginHorizontal: 8 };
/**
 * The top padding of 6 makes up for the strip's top margin of -6, so the pictures stand where they
 * would without either. The right padding leaves room for the last remove button.
 */
const content = { gap: 8, paddingTop: OVERLAP, paddingLeft: 4, paddingRight: OVERLAP };
const picture = { flex: 1 };

/**
 * `overflow: 'hidden'` clips a picture to the rounded corners. It would clip the remove button
 * too, which is why the button is a sibling of the thumbnail and not its child.
 */
const styles = StyleSheet.create((theme) => ({
    thumbnail: {
        width: 64,
        height: 64,
        overflow: 'hidden',
        borderRadius: 8,
        borderWidth: 1,
        borderColor: theme.colors.divider,
    },
    preparing: { justifyContent: 'center' },
    remove: {
        position: 'absolute',
        zIndex: 1,
        top: -OVERLAP,
        right: -OVERLAP,
        width: 18,
        height: 18,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 9,
        backgroundColor: theme.colors.text,
        ...touchMargin(TOUCH_MARGIN),
    },
    pressed: { opacity: 0.7 },
    cross: { color: theme.colors.surface },
}));
