import type { ComponentProps } from 'react';
import { Text as ThemedText } from 'react-native';
import { Typography } from '@/constants/Typography';

interface TextProps extends ComponentProps<typeof ThemedText> {
    /** Puts the default typeface under the given style. */
    useDefaultTypography?: boolean;
}

const defaultTypography = Typography.default();

/** The text of every screen: in the default typeface unless the style names another, and not selectable unless asked. */
export function Text({ style, useDefaultTypography = true, selectable = false, ...rest }: TextProps) {
    return <ThemedText {...rest} selectable={selectable} style={[useDefaultTypography && defaultTypography, style]} />;
}
