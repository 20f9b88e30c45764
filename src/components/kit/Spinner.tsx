import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native';
import { useUnistyles } from 'react-native-unistyles';
import { t } from '@/text/t';

interface Props extends Pick<ActivityIndicatorProps, 'size' | 'color' | 'style'> {
    /** What a screen reader calls it. Null inside a control that has a name of its own and says that it is busy. */
    label?: string | null;
}

/** Something is under way. Small, and in the colour of secondary text, unless told otherwise. */
export function Spinner({ label = t('common.loading'), color, ...look }: Props) {
    const { theme } = useUnistyles();
    // The phone's `ActivityIndicator` ignores `aria-` props, and a browser's can only be hidden by `aria-hidden`.
    const name =
        label === null
            ? ({ 'aria-hidden': true, importantForAccessibility: 'no-hide-descendants' } as const)
            : { accessible: true, accessibilityLabel: label };
    return <ActivityIndicator role="progressbar" color={color ?? theme.colors.textSecondary} {...name} {...look} />;
}
