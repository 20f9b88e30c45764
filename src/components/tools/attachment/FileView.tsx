import { Image } from 'expo-image';
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';
import { InputWhileAsking } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { oneLine } from '../words/oneLine';
import { FileRecordSchema, getDisplaySize } from './fileRecord';
import { useAttachmentImage } from './useAttachmentImage';

// The picture comes from expo-image, not from React Native, so the theme's styles do not reach it.
const fill = { width: '100%', height: '100%' } as const;

/** An attached picture with its name. */
export function FileView({ tool, sessionId }: ToolViewProps) {
    const file = FileRecordSchema.safeParse(tool.input).data;
    const { uri, error } = useAttachmentImage(sessionId ?? '', sessionId ? file?.ref : undefined);
    const [isUnreadable, setUnreadable] = useState(false);
    if (!file) return <InputWhileAsking tool={tool} />;
    const name = oneLine(file.name);
    return (
        <View style={styles.figure}>
            <View style={[styles.frame, getDisplaySize(file.image)]}>
                {/* The picture arrived encrypted. `cachePolicy` keeps its decrypted copy off the disk. */}
                {uri ? (
                    <Image
                        // With a new key for each file, a picture that cannot be drawn does not leave the previous one
                        // above its name.
                        key={file.ref}
                        source={{ uri }}
                        style={fill}
                        contentFit="cover"
                        transition={150}
                        cachePolicy="memory"
                        accessibilityLabel={name}
                        onError={() => setUnreadable(true)}
                    />
                ) : null}
                {error || isUnreadable ? (
                    <View accessible role="img" aria-label={t('common.error')} style={styles.badge}>
                        <Icon name="alert-circle-outline" size={18} style={styles.alert} />
                    </View>
                ) : null}
            </View>
            <Text numberOfLines={1} style={styles.name}>
                {name}
            </Text>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    figure: { alignItems: 'flex-start', gap: 4, paddingVertical: 6, paddingHorizontal: 8 },
    frame: { maxWidth: '100%', borderRadius: 10, overflow: 'hidden', backgroundColor: theme.colors.surfaceHighest },
    badge: {
        position: 'absolute',
        top: 6,
        right: 6,
        padding: 3,
        borderRadius: 12,
        backgroundColor: theme.colors.surface,
    },
    alert: { color: theme.colors.box.error.text },
    name: { maxWidth: '100%', fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
}));
