import type { ComponentProps } from 'react';
import { startCut } from '@/platform/screen/startCut';
import { Text } from './Text';

interface Props extends Omit<ComponentProps<typeof Text>, 'numberOfLines' | 'ellipsizeMode' | 'children'> {
    /** Cuts the middle out instead, where the beginning says something too. A browser cannot do that. */
    ellipsizeMode?: 'middle';
    children: string;
}

/** One line for a name whose end tells which one it is, as of a path: if it is too long, its beginning is cut off. */
export function StartCutText({ ellipsizeMode, style, children, ...rest }: Props) {
    return (
        <Text {...rest} numberOfLines={1} ellipsizeMode={ellipsizeMode ?? 'head'} style={[startCut.style, style]}>
            {startCut.line(children)}
        </Text>
    );
}
