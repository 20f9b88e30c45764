/*
 * Draws a column of screen headers by calling createHeader directly, without a navigator. Each
 * entry in the list holds just the options that set it apart; shared defaults, a route and a
 * stand-still navigation object are added around it.
 */
import type { NativeStackHeaderProps } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { createHeader, type HeaderOptions } from '@/components/kit/header/createHeader';
import { Icon } from '@/components/kit/Icon';

/**
 * Headers with the options that a screen can pass to the stack. In a wide window they have no arrow, because the
 * sidebar leads back.
 */
export function HeaderSection() {
    // Used for the default header tint and for the add icon, so that both match in every theme.
    const tintColor = useUnistyles().theme.colors.header.tint;
    const add = () => <Icon name="add-outline" size={24} style={{ color: tintColor }} />;
    // The headerTitle is also the React key. The last entry has none and gets the key 'undefined',
    // which works for a single such entry only.
    const headers: HeaderOptions[] = [
        { headerTitle: 'Session info', headerRight: add },
        { headerTitle: 'With a shadow', headerSubtitle: 'and a second line', headerShadowVisible: true },
        { headerTitle: 'Centred', headerTitleAlign: 'center', headerRight: add },
        { headerTitle: 'No way back', headerBackVisible: false },
        { headerTitle: 'A title that is much too long for the room between the controls', headerRight: add },
        { title: 'A title that only names the screen' },
    ];
    // The options of the entry are spread last, so headerShadowVisible: true beats the default
    // false. The navigation object has nothing but goBack, and the cast hides that from the type
    // checker.
    return (
        <View style={styles.list}>
            {headers.map((options) => (
                <View key={String(options.headerTitle)}>
                    {createHeader({
                        options: { headerShadowVisible: false, headerTintColor: tintColor, ...options },
                        route: { key: 'gallery', name: 'gallery' },
                        back: { title: 'Back', href: undefined },
                        navigation: { goBack: () => {} } as NativeStackHeaderProps['navigation'],
                    })}
                </View>
            ))}
        </View>
    );
}

/**
 * The negative margin cancels the side padding of 16 in the gallery, so the headers reach both
 * edges.
 */
const styles = StyleSheet.create({
    list: { gap: 16, marginHorizontal: -16 },
});
