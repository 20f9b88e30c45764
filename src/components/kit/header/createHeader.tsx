/*
 * Turns the options of a native stack screen into the app's own `Header`. Both exported header
 * functions go through `stackHeader`, which drops a hidden header and spreads the options it
 * supports over the props of the memoised `StackHeader`. That component settles the title, the
 * left control and the alignment, then hands `Header` a finished title and functions that render
 * the controls.
 */
import type { NativeStackHeaderProps, NativeStackNavigationOptions } from 'expo-router';
import { memo, type ReactNode } from 'react';
import { type ColorValue, Pressable, type StyleProp, type TextStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { useIsTablet } from '../dimensions/useLayoutDimensions';
import { Icon } from '../Icon';
import { scaledLines } from '../scaledLines';
import { Text } from '../Text';
import { Header, type HeaderProps } from './Header';

/** A screen's header options, with two that the stack does not know by itself. */
export type HeaderOptions = NativeStackNavigationOptions & {
    headerSubtitle?: string;
    headerSubtitleStyle?: HeaderProps['headerSubtitleStyle'];
};

/** The header of a screen stack: `screenOptions={{ header: createHeader }}`. */
export const createHeader = (screen: NativeStackHeaderProps): ReactNode => stackHeader(screen, 'glass');

/** For screens whose title stands directly on the bar, and not on a glass surface of its own. */
export const createPlainHeader = (screen: NativeStackHeaderProps): ReactNode => stackHeader(screen, 'plain');

/**
 * Called as a plain function and not rendered as a component, so hooks belong in `StackHeader`.
 */
function stackHeader(
    { options, route, back, navigation }: NativeStackHeaderProps,
    mobileTitleSurface: HeaderProps['mobileTitleSurface'],
): ReactNode {
    // The cast only tells the compiler about the two added options. Nothing checks their values at
    // run time.
    const { headerShown, ...given } = options as HeaderOptions;
    // Only an explicit `false` hides the header. A missing option shows it.
    if (headerShown === false) return null;
    // An option that is not listed here is dropped. To support another, add it here, to the `Pick`
    // in `StackHeaderProps` and to what `StackHeader` passes on.
    return (
        <StackHeader
            routeName={route.name}
            canGoBack={back != null}
            goBack={navigation.goBack}
            title={given.title}
            headerTitle={given.headerTitle}
            headerTitleAlign={given.headerTitleAlign}
            headerTitleStyle={given.headerTitleStyle}
            headerTintColor={given.headerTintColor}
            headerLeft={given.headerLeft}
            headerRight={given.headerRight}
            headerBackVisible={given.headerBackVisible}
            headerSubtitle={given.headerSubtitle}
            headerSubtitleStyle={given.headerSubtitleStyle}
            headerStyle={given.headerStyle}
            headerShadowVisible={given.headerShadowVisible}
            headerTransparent={given.headerTransparent}
            mobileTitleSurface={mobileTitleSurface}
        />
    );
}

interface StackHeaderProps
    extends Pick<
        HeaderOptions,
        | 'title'
        | 'headerTitle'
        | 'headerTitleAlign'
        | 'headerTitleStyle'
        | 'headerTintColor'
        | 'headerLeft'
        | 'headerRight'
        | 'headerBackVisible'
        | 'headerSubtitle'
        | 'headerSubtitleStyle'
        | 'headerStyle'
        | 'headerShadowVisible'
        | 'headerTransparent'
    > {
    routeName: string;
    canGoBack: boolean;
    goBack: () => void;
    mobileTitleSurface: HeaderProps['mobileTitleSurface'];
}

/**
 * The stack passes a new options object whenever it renders. Taken apart into props, unchanged options do not render
 * the header again.
 */
const StackHeader = memo((props: StackHeaderProps) => {
    const { routeName, canGoBack, goBack, headerTitle, headerLeft, headerRight, headerTintColor: tintColor } = props;
    const isTablet = useIsTablet();
    // This is never undefined, so `Header` does not fall back to its own choice for phones or
    // tablets.
    const alignment = props.headerTitleAlign === 'center' ? 'center' : 'start';
    // `headerBackVisible` decides when it is set, but cannot show a button where there is nothing
    // to go back to. When it is not set, a phone shows the button, and a tablet does so only on
    // routes such as `onboarding/start`.
    const showsBack = canGoBack && (props.headerBackVisible ?? (!isTablet || routeName.startsWith('onboarding/')));

    // The screen's title style comes last, so it can replace the size, alignment and colour set
    // here.
    const titleText = (text: string, fontSize: number) => (
        <Text
            role="heading"
            // A centred title is positioned absolutely, so the bar would not grow with a second line.
            numberOfLines={alignment === 'center' ? 1 : scaledLines(1)}
            ellipsizeMode="tail"
            style={[
                styles.title,
                { fontSize, textAlign: props.headerTitleAlign ?? 'left', color: tintColor ?? '#000' },
                props.headerTitleStyle as StyleProp<TextStyle>,
            ]}
        >
            {text}
        </Text>
    );
    // A function wins over a string, and `headerTitle` over `title`. The function receives the
    // route's name as `children`, not the title. An empty string counts as missing: `headerTitle`
    // '' with `title` 'Files' gives 'Files' at size 17.
    const title = (): ReactNode => {
        if (typeof headerTitle === 'function') return headerTitle({ children: routeName, tintColor });
        if (headerTitle) return titleText(headerTitle, 16);
        return props.title ? titleText(props.title, 17) : null;
    };
    // A screen's own `headerLeft` replaces the back button and is drawn even when there is no way
    // back. Without either, the result is undefined, and `Header` leaves the left side empty.
    const left = (): HeaderProps['headerLeft'] => {
        if (headerLeft) return () => headerLeft({ canGoBack, tintColor });
        return showsBack ? () => <HeaderBackButton tintColor={tintColor} onPress={() => goBack()} /> : undefined;
    };

    // The title and the control functions are made anew in each render, so the memo on `Header`
    // cannot skip work here. The one on `StackHeader` does, as long as the options themselves are
    // stable: a `headerRight` created anew with the options still causes a render.
    return (
        <Header
            title={title()}
            subtitle={props.headerSubtitle}
            headerLeft={left()}
            headerRight={headerRight && (() => headerRight({ canGoBack, tintColor }))}
            headerStyle={props.headerStyle}
            headerSubtitleStyle={props.headerSubtitleStyle}
            headerShadowVisible={props.headerShadowVisible}
            headerTransparent={props.headerTransparent}
            titleAlignment={alignment}
            mobileTitleSurface={props.mobileTitleSurface}
        />
    );
});

/**
 * The box of 48 points with a slop of 8 on each side asks for a touch area of 64 points, as far as
 * the parent's bounds allow.
 */
export function HeaderBackButton({ tintColor = '#000', onPress }: { tintColor?: ColorValue; onPress: () => void }) {
    return (
        <Pressable
            role="button"
            aria-label={t('common.back')}
            hitSlop={8}
            style={({ pressed }) => [styles.back, pressed && styles.backPressed]}
            onPress={onPress}
        >
            <Icon name="arrow-back" size={24} style={{ color: tintColor }} />
        </Pressable>
    );
}

/**
 * `back` is as large as the slot that `Header` gives a control on a phone, so it fills that slot
 * exactly.
 */
const styles = StyleSheet.create({
    title: { ...Typography.default('semiBold'), fontWeight: '600', maxWidth: '100%', flexShrink: 1 },
    back: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
    backPressed: { opacity: 0.68, transform: [{ scale: 0.97 }] },
});
