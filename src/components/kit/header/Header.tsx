import { memo, type ReactNode } from 'react';
import { type ColorValue, type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useSafeArea } from '@/platform/screen/safeArea';
import { layout } from '../dimensions/layout';
import { useHeaderHeight, useIsTablet } from '../dimensions/useLayoutDimensions';
import { Text } from '../Text';
import { useHeaderInset } from './headerInset';

type Alignment = 'start' | 'center';

const MARGIN = 16;

/**
 * Options for a header of floating glass. They have no effect here: Android's header is a flat bar in the theme's
 * colours, and its title comes as a finished view.
 */
interface GlassHeaderOptions {
    headerLeftGlass?: boolean;
    headerRightGlass?: boolean;
    headerBackdropAlwaysVisible?: boolean;
    headerBackdropVariant?: 'subtle' | 'strong' | 'home';
    mobileTitleSurface?: 'glass' | 'plain';
    headerTitleStyle?: StyleProp<TextStyle>;
    headerTintColor?: ColorValue;
    headerBackgroundColor?: ColorValue;
}

export interface HeaderProps extends GlassHeaderOptions {
    title?: ReactNode;
    /** A second line, under the title. */
    subtitle?: string;
    headerLeft?: () => ReactNode;
    headerRight?: () => ReactNode;
    /** On a phone this style cannot change the bar's background. */
    headerStyle?: StyleProp<ViewStyle>;
    headerSubtitleStyle?: StyleProp<TextStyle>;
    headerShadowVisible?: boolean;
    /** Has an effect only in the tablet layout. */
    headerTransparent?: boolean;
    /** On a phone, gives the bar another background, to mark that content lies under it. */
    headerBackdropVisible?: boolean;
    /** False where something else already keeps clear of the status bar. */
    safeAreaEnabled?: boolean;
    titleAlignment?: Alignment;
    /** Where the title stands on a phone when `titleAlignment` does not say. */
    mobileTitleAlignment?: Alignment;
}

/** The bar at the top of a screen: a title between a left and a right control. */
export const Header = memo((props: HeaderProps) => {
    const { title, subtitle, headerLeft, headerRight, headerStyle, headerSubtitleStyle } = props;
    const { headerShadowVisible = true, safeAreaEnabled = true, titleAlignment, mobileTitleAlignment } = props;
    const isTablet = useIsTablet();
    // Only a minimum, because large letters may need more.
    const minHeight = useHeaderHeight();
    const inset = useHeaderInset();
    const safeTop = useSafeArea().top;
    const isCentered = (titleAlignment ?? (isTablet ? 'start' : mobileTitleAlignment)) === 'center';
    const slot = isTablet ? undefined : styles.phoneSlot;
    return (
        <View
            style={[
                styles.bar,
                safeAreaEnabled && { paddingTop: safeTop },
                headerShadowVisible && styles.shadow,
                isTablet && props.headerTransparent && styles.transparent,
                headerStyle,
                !isTablet && (props.headerBackdropVisible ? styles.phoneBackdrop : styles.phoneBackground),
            ]}
        >
            <View style={[styles.row, { minHeight, paddingLeft: MARGIN + inset }, isCentered && styles.spread]}>
                <View style={styles.left}>{headerLeft ? <View style={slot}>{headerLeft()}</View> : null}</View>
                <View style={[styles.middle, isCentered && styles.centered]}>
                    {title}
                    {subtitle ? (
                        <Text numberOfLines={1} style={[styles.subtitle, headerSubtitleStyle]}>
                            {subtitle}
                        </Text>
                    ) : null}
                </View>
                <View style={styles.right}>{headerRight ? <View style={slot}>{headerRight()}</View> : null}</View>
            </View>
        </View>
    );
});

const styles = StyleSheet.create((theme) => ({
    bar: {
        position: 'relative',
        zIndex: 100,
        width: '100%',
        alignItems: 'center',
        backgroundColor: theme.colors.header.background,
    },
    shadow: {
        shadowColor: theme.colors.shadow.color,
        shadowOffset: { width: 0, height: 1 },
        shadowOpacity: theme.colors.shadow.opacity,
        shadowRadius: 3,
        elevation: 4,
        boxShadow: '0 1px 3px rgba(0, 0, 0, 0.15)',
    },
    transparent: { backgroundColor: 'transparent' },
    phoneBackground: { backgroundColor: theme.colors.header.background },
    phoneBackdrop: { backgroundColor: theme.colors.surfaceHigh },
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        width: '100%',
        maxWidth: layout.headerMaxWidth,
        paddingHorizontal: MARGIN,
    },
    spread: { justifyContent: 'space-between' },
    left: { flexGrow: 0, flexShrink: 0, alignItems: 'flex-start' },
    right: { flexGrow: 0, flexShrink: 0, alignItems: 'flex-end' },
    phoneSlot: { minWidth: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
    middle: {
        flexGrow: 1,
        flexShrink: 1,
        flexBasis: 0,
        minWidth: 0,
        alignSelf: 'stretch',
        alignItems: 'flex-start',
        justifyContent: 'center',
    },
    // Between the controls' places, so that a wide control on one side does not push the title off the middle.
    centered: { position: 'absolute', top: 0, bottom: 0, left: 64, right: 64, alignItems: 'center' },
    subtitle: {
        marginTop: 1,
        fontSize: 12,
        fontWeight: '400',
        textAlign: 'left',
        color: theme.colors.header.tint,
    },
}));
