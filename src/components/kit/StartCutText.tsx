import type { ComponentProps } from 'react';
import { startCut } from '@/platform/screen/startCut';
import { Text } from './Text';

type Props = Omit<ComponentProps<typeof Text>, 'numberOfLines' | 'ellipsizeMode' | 'children'> & { children: string };

/** One line for a path or an address, whose end tells which one it is: when it is too long, its beginning is cut off. */
export function StartCutText({ style, children, ...rest }: Props) {
    return (
        <Text {...rest} numberOfLines={1} ellipsizeMode="head" style={[startCut.style, style]}>
            {startCut.line(children)}
        </Text>
    );
}
