import { Image } from 'expo-image';
import { memo, useState } from 'react';
import { Text, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { holdsPixels } from '@/utils/addresses/holdsPixels';

/** A changed picture before and after the change. A new or deleted picture takes the whole row. */
export const DiffImageView = memo(({ before, after }: { before?: string | null; after?: string | null }) => {
    if (!before && !after) return <Text style={styles.notice}>{t('diff.binaryFile')}</Text>;
    return (
        <View style={styles.row}>
            {before ? <Pane uri={before} isBefore /> : null}
            {after ? <Pane uri={after} isBefore={false} /> : null}
        </View>
    );
});

const FILL = { width: '100%', height: '100%' } as const;

function Pane({ uri, isBefore }: { uri: string; isBefore: boolean }) {
    const label = t(isBefore ? 'diff.imageBefore' : 'diff.imageAfter');
    const [brokenUri, setBrokenUri] = useState<string>();
    return (
        <View style={styles.pane}>
            <Text style={styles.label(isBefore)}>{label}</Text>
            <View style={styles.frame}>
                {uri !== brokenUri && holdsPixels(uri) ? (
                    // The picture came encrypted, so no plain copy of it may stay on the device's disk.
                    <Image
                        // Without a new key, a picture that cannot be drawn would leave the previous one on the screen.
                        key={uri}
                        source={{ uri }}
                        accessibilityLabel={label}
                        cachePolicy="memory"
                        contentFit="contain"
                        transition={0}
                        onError={() => setBrokenUri(uri)}
                        style={FILL}
                    />
                ) : (
                    <Text style={styles.notice}>{t('diff.binaryFile')}</Text>
                )}
            </View>
        </View>
    );
}

const styles = StyleSheet.create(({ colors: { diff, divider, surface, textSecondary } }) => ({
    notice: { ...Typography.default(), padding: 16, textAlign: 'center', fontSize: 13, color: textSecondary },
    row: { flexDirection: 'row', gap: 12, padding: 12, backgroundColor: surface },
    pane: { flex: 1, gap: 6 },
    label: (isBefore: boolean) => ({
        ...Typography.mono('semiBold'),
        fontSize: 10.5,
        textTransform: 'uppercase',
        color: isBefore ? diff.markerRemoved : diff.markerAdded,
    }),
    frame: {
        height: 160,
        overflow: 'hidden',
        borderWidth: 1,
        borderRadius: 6,
        borderColor: divider,
        backgroundColor: diff.hunkHeaderBg,
    },
}));
