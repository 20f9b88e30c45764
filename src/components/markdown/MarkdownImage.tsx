import { Image } from 'expo-image';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

// The picture's view is not React Native's own: styles of the theme do not reach it.
const fill = { width: '100%', height: '100%' } as const;

export function MarkdownImage({ url, alt }: { url: string; alt: string }) {
    return (
        <View style={styles.figure}>
            <View style={styles.frame}>
                <Image
                    source={url}
                    style={fill}
                    contentFit="contain"
                    cachePolicy="memory-disk"
                    accessibilityLabel={alt || 'Markdown image'}
                />
            </View>
            {alt ? <Text style={styles.caption}>{alt}</Text> : null}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    figure: { width: '100%', maxWidth: 520, alignSelf: 'flex-start', marginVertical: 8, gap: 8 },
    frame: { height: 240, borderRadius: 12, overflow: 'hidden', backgroundColor: theme.colors.surfaceHighest },
    caption: { ...Typography.default(), fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
}));
