/*
 * Lays out one stack navigator on a page with a glass backdrop and gives the listed screens their
 * headers. Each render builds a record from route name to header options, composed of a few small
 * presets, and turns its entries into `Stack.Screen` elements. The stack's `screenOptions` supply
 * whatever an entry leaves out, so an entry holds just its differences. `guardScreen` wraps the
 * screens by way of `screenLayout`, whether they are listed or not.
 */
import { Stack, useRouter } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { ChangelogTitle } from '@/components/changelog/ChangelogTitle';
import { MobileGlassBackdrop } from '@/components/kit/glass/MobileGlassBackdrop';
import { createHeader, createPlainHeader, type HeaderOptions } from '@/components/kit/header/createHeader';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { hasLargeLetters } from '@/components/kit/scaledLines';
import { guardScreen } from '@/components/shell/ScreenGuard';
import { useIsSidebarShown } from '@/components/shell/useIsSidebarShown';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';

/** Keeps the home screen below a screen that a link or a notification has opened. */
export const unstable_settings = { initialRouteName: 'index' };

/** One stack with every screen of the app. Screens that are not listed here have the default header. */
export default function RootLayout() {
    // Header options are plain values and not themed styles, so the colours are read through the
    // hook, which renders the layout again when the theme changes.
    const { colors } = useUnistyles().theme;
    const isSidebarShown = useIsSidebarShown();
    const plain: HeaderOptions = { header: createPlainHeader };
    // Replaces both the header component and the transparent background that `screenOptions` would
    // give. 'settings/index', for example, ends up with `createPlainHeader`, the grouped
    // background and its own title.
    const opaque: HeaderOptions = { ...plain, headerStyle: { backgroundColor: colors.groupped.background } };
    const hidden: HeaderOptions = { headerShown: false };
    const centred: HeaderOptions = { headerTitleAlign: 'center' };
    // Keys are route names relative to this folder, without the file extension:
    // 'session/[id]/info' stands for `session/[id]/info.tsx`. The record accepts any string, so
    // the compiler does not notice a key that matches no route. Rename a key together with its
    // route. Presets are spread first, so a key written after them wins. The titles are translated
    // on each render, not once on import.
    const screens: Record<string, HeaderOptions> = {
        index: { ...hidden, headerTitle: '' },
        'inbox/index': { ...hidden, headerTitle: t('tabs.inbox') },
        'session/[id]': hidden,
        'artifacts/[id]': { headerTitle: '' },
        'settings/index': { ...opaque, headerTitle: t('settings.title') },
        'session/[id]/info': { ...opaque, headerTitle: '' },
        'machine/[id]': { ...opaque, headerTitle: '' },
        'session/[id]/message/[messageId]': { ...plain, ...centred, headerTitle: t('common.message') },
        'session/[id]/changes': { ...plain, ...centred, headerTitle: t('sessionInfo.viewChanges') },
        changelog: { ...opaque, headerTitle: () => <ChangelogTitle /> },
        'session/[id]/files': { headerTitle: t('common.files') },
        'session/[id]/file': { headerTitle: t('common.fileViewer') },
        'settings/account': { headerTitle: t('settings.account') },
        'settings/appearance': { headerTitle: t('settings.appearance') },
        'settings/language': { headerTitle: t('settingsLanguage.title') },
        'settings/usage': { headerTitle: t('settings.usage') },
        'settings/voice': { headerTitle: t('settings.voiceAssistant') },
        'settings/agents': { headerTitle: 'Agents' },
        'settings/connect/claude': { headerTitle: 'Connect to Claude' },
        'terminal/connect': { headerTitle: t('navigation.connectTerminal') },
        'terminal/index': { headerTitle: t('navigation.connectTerminal') },
        'onboarding/settings': { ...centred, headerTitle: t('onboarding.settingsTitle') },
        troubleshoot: { ...centred, headerTitle: t('troubleshoot.title') },
        'restore/index': { ...centred, headerTitle: t('onboarding.restoreTitle') },
        'restore/manual': { ...centred, headerTitle: t('onboarding.secretKeyTitle') },
        'artifacts/index': { headerTitle: t('artifacts.title') },
        'artifacts/new': { headerTitle: t('artifacts.new') },
        'artifacts/edit/[id]': { headerTitle: t('artifacts.edit') },
        'text-selection': { headerTitle: t('textSelection.title') },
        'friends/index': { headerTitle: t('navigation.friends'), headerRight: () => <AddFriendButton /> },
        'friends/search': { headerTitle: t('friends.addFriend') },
        'user/[id]': { headerTitle: '' },
        'session/recent': { headerTitle: t('sessionHistory.title') },
        'new/index': { ...hidden, headerTitle: t('newSession.title') },
        gallery: hidden,
    };
    // Siblings are drawn in order, so whatever the backdrop draws lies beneath the stack and its
    // transparent headers.
    return (
        <View style={styles.page}>
            <MobileGlassBackdrop />
            <Stack
                screenLayout={guardScreen}
                screenOptions={{
                    header: createHeader,
                    headerShadowVisible: false,
                    headerStyle: { backgroundColor: 'transparent' },
                    headerTintColor: colors.header.tint,
                    headerTitleStyle: { color: colors.header.tint, ...Typography.default('semiBold') },
                    headerTitleAlign: 'left',
                    // The sidebar has a back button of its own. Without a sidebar, as before somebody signs in, the
                    // header has one.
                    headerBackVisible: !isSidebarShown,
                    contentStyle: { backgroundColor: colors.groupped.background },
                }}
            >
                {Object.entries(screens).map(([name, options]) => (
                    <Stack.Screen key={name} name={name} options={options} />
                ))}
            </Stack>
        </View>
    );
}

/**
 * The button in the header of the friends list. It is a component of its own so that `useRouter`
 * runs in its own render and not inside the `headerRight` callback. The label is passed in either
 * case, the icon just when letters are large.
 */
function AddFriendButton() {
    const router = useRouter();
    return (
        <HeaderButton
            label={t('friends.addFriend')}
            // Large words would break the title beside them.
            icon={hasLargeLetters() ? 'person-add-outline' : undefined}
            onPress={() => router.navigate('/friends/search')}
        />
    );
}

/**
 * Has the same background as `contentStyle`, so the page and the screens on it do not differ in
 * colour.
 */
const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
}));
