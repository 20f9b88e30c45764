import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { MultiTextInput, type MultiTextInputProps } from '@/components/kit/textField/MultiTextInput';
import { MOBILE_COMPOSER_LAYOUT, MOBILE_COMPOSER_METRICS as metrics } from './composerMetrics';
import { useMostFieldHeight } from './useMostFieldHeight';

/** Frosted glass on a phone, a plain box where it is wide. It stays the same view, so a turn of the phone keeps the text. */
export function ComposerPanel({ isPhone, children }: { isPhone: boolean; children: ReactNode }) {
    return (
        <MobileGlassSurface nativeEffect={isPhone} material="frosted" style={isPhone ? styles.glass : styles.plain}>
            {children}
        </MobileGlassSurface>
    );
}

interface FieldProps extends MultiTextInputProps {
    isPhone: boolean;
    minHeight?: number;
    isAgentWaiting?: boolean;
}

export function ComposerField({ isPhone, minHeight, isAgentWaiting = false, ...field }: FieldProps) {
    const maxHeight = useMostFieldHeight(isAgentWaiting);
    const height = minHeight ?? (isPhone ? metrics.inputMinHeight : 40);
    // The room above and below one line belongs to the field, so that a tap there begins typing.
    const padding = Math.max(
        metrics.inputPaddingTop,
        (Math.min(height, metrics.inputMinHeight) - metrics.inputLineHeight) / 2,
    );
    return (
        <View style={[styles.field, { minHeight: height }]}>
            <MultiTextInput
                {...field}
                maxHeight={maxHeight}
                lineHeight={metrics.inputLineHeight}
                paddingTop={padding}
                paddingBottom={padding}
            />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    glass: {
        pointerEvents: 'auto',
        overflow: 'hidden',
        paddingTop: metrics.shellPaddingTop,
        paddingBottom: metrics.shellPaddingBottom,
        paddingHorizontal: metrics.shellInset,
        borderRadius: metrics.shellRadius,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.dark ? theme.colors.glass.border : theme.colors.glass.divider,
    },
    plain: {
        pointerEvents: 'auto',
        paddingTop: 8,
        paddingBottom: 2,
        paddingHorizontal: 6,
        borderRadius: 20,
        // A tablet's page has the same colour.
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.divider,
        backgroundColor: theme.colors.input.background,
    },
    field: {
        paddingLeft: MOBILE_COMPOSER_LAYOUT.inputContainerPaddingLeft,
        paddingRight: MOBILE_COMPOSER_LAYOUT.inputContainerPaddingRight,
    },
}));
