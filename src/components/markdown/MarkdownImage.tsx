import { Image } from 'expo-image';
import { useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { readPictureSource } from './pictureSource';

// A plain object: themed styles do not reach this view, because it is not one of React Native's own.
const fill = { width: '100%', height: '100%' } as const;

/** A picture from the web is fetched only when the person asks for it. */
export function MarkdownImage({ url, alt }: { url: string; alt: string }) {
    // Keeps the address, because a list may reuse this view for another picture.
    const [wantedUrl, setWantedUrl] = useState<string>();
    const source = readPictureSource(url);
    return (
        <View style={styles.figure}>
            <View style={styles.frame}>
                {source.kind === 'none' ? null : source.kind === 'web' && wantedUrl !== url ? (
                    <LoadButton host={source.host} onPress={() => setWantedUrl(url)} />
                ) : (
                    <Image
                        source={source.uri}
                        style={fill}
                        contentFit="contain"
                        cachePolicy="memory-disk"
                        accessibilityLabel={alt || 'Markdown image'}
                        // After a failure the button comes back, for another try.
                        onError={() => setWantedUrl(undefined)}
                    />
                )}
            </View>
            {alt ? <Text style={styles.caption}>{alt}</Text> : null}
        </View>
    );
}

/** The end of a host says whose it is, and stays when a long one is cut. */
const shortened = (host: string) => (host.length > 64 ? `…${host.slice(-63)}` : host);

function LoadButton({ host, onPress }: { host: string; onPress: () => void }) {
    return (
        <Pressable role="button" style={({ pressed }) => [styles.load, pressed && styles.pressed]} onPress={onPress}>
            <Icon name="image-outline" size={32} style={styles.icon} />
            <Text style={styles.loadLabel}>{t('markdown.loadImage')}</Text>
            <Text style={styles.host}>{shortened(host)}</Text>
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    figure: { width: '100%', maxWidth: 520, alignSelf: 'flex-start', marginVertical: 8, gap: 8 },
    frame: { height: 240, borderRadius: 12, overflow: 'hidden', backgroundColor: theme.colors.surfaceHighest },
    load: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 4, padding: 16, _web: { outlineOffset: -4 } },
    pressed: { opacity: 0.6 },
    icon: { color: theme.colors.textSecondary },
    loadLabel: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 24, color: theme.colors.text },
    host: {
        ...Typography.mono(),
        maxWidth: '100%',
        fontSize: 13,
        lineHeight: 18,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
    caption: { ...Typography.default(), fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
}));
