import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { MultiTextInput, type MultiTextInputProps } from '@/components/kit/textField/MultiTextInput';
import { typeOnAfterClick } from '@/platform/input/keepFieldFocus';
import { MOBILE_COMPOSER_LAYOUT, MOBILE_COMPOSER_METRICS as metrics } from './composerMetrics';
import { useMostFieldHeight } from './useMostFieldHeight';

/**
 * Frosted glass on a phone, a plain box in the wide layout. Both are the same view, so that the field is not mounted
 * anew, without its text, when the phone is turned.
 */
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
    // The space above and below a single line belongs to the field, so that a tap there starts typing.
    const padding = Math.max(
        metrics.inputPaddingTop,
        (Math.min(height, metrics.inputMinHeight) - metrics.inputLineHeight) / 2,
    );
    return (
        <View {...typeOnAfterClick} style={[styles.field, { minHeight: height }]}>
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
        // On a tablet the page has the same colour as the box, so only the border shows where the box ends.
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.divider,
        backgroundColor: theme.colors.input.background,
    },
    field: {
        paddingLeft: MOBILE_COMPOSER_LAYOUT.inputContainerPaddingLeft,
        paddingRight: MOBILE_COMPOSER_LAYOUT.inputContainerPaddingRight,
    },
}));
