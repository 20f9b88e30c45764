import { memo } from 'react';
import { View } from 'react-native';
import { SvgXml } from 'react-native-svg';
import { useUnistyles } from 'react-native-unistyles';
import { fileIconOf } from './fileIconOf';

/** The icon of a kind of file, by its name without folders. */
export const FileIcon = memo(({ fileName, size = 24 }: { fileName: string; size?: number }) => {
    const { svg, color } = fileIconOf(fileName, useUnistyles().theme.dark);
    return (
        <View aria-hidden style={{ width: size, height: size }}>
            <SvgXml xml={svg} width={size} height={size} fill={color} />
        </View>
    );
});
