import { Image } from 'expo-image';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { Icon } from '@/components/kit/Icon';
import type { ImagePickerItem } from '@/sync/outgoing';
import { t } from '@/text/t';
import { thumbhashPlaceholder } from '@/utils/thumbhash';

interface Props {
    images: readonly ImagePickerItem[];
    onRemove?: (id: string) => void;
}

const OVERLAP = 6;
const TOUCH_MARGIN = 13;

export function AgentInputAttachmentStrip({ images, onRemove }: Props) {
    if (images.length === 0) return null;
    return (
        <HorizontalScrollView
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="always"
            style={strip}
            contentContainerStyle={content}
        >
            {images.map(({ id, uri, name, thumbhash }) => (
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
                        onPress={() => onRemove?.(id)}
                    >
                        <Icon name="close" size={10} style={styles.cross} />
                    </Pressable>
                </View>
            ))}
        </HorizontalScrollView>
    );
}

// A scrolling view cuts off what hangs over its edge: it reaches higher than its pictures, for their marks.
const strip = { flexGrow: 0, marginTop: -OVERLAP, marginBottom: 8, marginHorizontal: 8 };
const content = { gap: 8, paddingTop: OVERLAP, paddingLeft: 4, paddingRight: OVERLAP };
const picture = { flex: 1 };

const styles = StyleSheet.create((theme) => ({
    thumbnail: {
        width: 64,
        height: 64,
        overflow: 'hidden',
        borderRadius: 8,
        borderWidth: 1,
        borderColor: theme.colors.divider,
    },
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
