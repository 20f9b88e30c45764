import { useIsFocused, useRouter } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { useIsTablet, useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { Header } from '@/components/kit/header/Header';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { Icon } from '@/components/kit/Icon';
import { OmbrixBrandMark } from '@/components/kit/marks/OmbrixBrandMark';
import { NativeSettingsMenu } from '@/components/kit/menu/NativeSettingsMenu';
import { hasLargeLetters } from '@/components/kit/scaledLines';
import { MOBILE_GLASS_HEADER_HEIGHT } from '@/constants/floatingHeader';
import { useVisibleSessionListViewData } from '@/hooks/session/useVisibleSessionListViewData';
import { useSafeArea } from '@/platform/screen/safeArea';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { SESSION_LIST_GROUPING_MODES } from '@/sync/storage/settings/settings';
import { t } from '@/text/t';
import { EmptySessionsTablet } from './EmptySessionsTablet';
import { SessionsList } from './flat/SessionsList';
import { groupingLabel } from './groupingLabel';
import { HomeHeaderTitle } from './HomeHeaderTitle';
import { ListSpinner, SessionsListWrapper } from './SessionsListWrapper';

/** The signed-in home. On a tablet it is shown in the sidebar, and its own screen stays empty. */
export function MainView({ variant }: { variant: 'phone' | 'sidebar' }) {
    return variant === 'sidebar' ? <SidebarSessions /> : <HomeInItsPlace />;
}

/**
 * The home on its own screen. If the phone is turned while another screen covers the home, the list is neither mounted
 * nor removed before the home is shown again: a list that nobody sees cannot be scrolled to where it was.
 */
function HomeInItsPlace() {
    const isTablet = useIsTablet();
    const isShown = useIsFocused();
    const [isEmpty, setEmpty] = useState(isTablet);
    if (isShown && isEmpty !== isTablet) setEmpty(isTablet);
    return isEmpty ? <View style={styles.page} /> : <PhoneHome />;
}

function SidebarSessions() {
    const items = useVisibleSessionListViewData();
    const machinesLoaded = useStorage((state) => state.machinesLoaded);
    // Without a session the sidebar tells how to go on, which depends on the computers.
    if (!items || (items.length === 0 && !machinesLoaded)) return <ListSpinner />;
    return items.length === 0 ? <EmptySessionsTablet /> : <SessionsList />;
}

function PhoneHome() {
    const { top } = useSafeArea();
    // In the middle of a narrow bar, or with large letters, the title would lie under the buttons.
    const isTight = useLayoutDimensions().width < 380 || hasLargeLetters();
    return (
        <View style={styles.page}>
            {/* First in the tree, so that a screen reader reads it first, but drawn above the list. */}
            <View style={styles.header}>
                <Header
                    title={<HomeHeaderTitle title={t('tabs.sessions')} />}
                    headerLeft={() => <HeaderLogo />}
                    headerRight={() => <HeaderActions />}
                    headerShadowVisible={false}
                    headerTransparent
                    mobileTitleAlignment={isTight ? 'start' : 'center'}
                />
            </View>
            <SessionsListWrapper topContentInset={top + MOBILE_GLASS_HEADER_HEIGHT + 12} bottomContentInset={24} />
        </View>
    );
}

function HeaderLogo() {
    const { theme } = useUnistyles();
    return (
        <View accessible role="img" aria-label="Ombrix">
            <OmbrixBrandMark width={40} color={theme.colors.header.tint} />
        </View>
    );
}

function HeaderActions() {
    const router = useRouter();
    return (
        <View style={styles.actions}>
            <HeaderButton
                icon="create-outline"
                label={t('sidebar.newSession')}
                onPress={() => router.navigate('/new')}
            />
            <LayoutMenu />
            <View style={styles.divider} />
            <HeaderButton
                icon="settings-outline"
                label={t('settings.title')}
                onPress={() => router.navigate('/settings')}
            />
        </View>
    );
}

/** How the sessions are arranged, on all devices of the account. */
function LayoutMenu() {
    const router = useRouter();
    const [grouping, setGrouping] = useSettingMutable('sessionListGrouping');
    return (
        <NativeSettingsMenu
            accessibilityLabel={t('sessionsFilter.title')}
            groups={[
                {
                    key: 'grouping',
                    label: t('sessionsFilter.groupingTitle'),
                    options: SESSION_LIST_GROUPING_MODES.map((key) => ({ key, label: groupingLabel(key) })),
                    selectedKey: grouping,
                    onSelect: (key) => {
                        const chosen = SESSION_LIST_GROUPING_MODES.find((mode) => mode === key);
                        if (chosen) setGrouping(chosen);
                    },
                },
                {
                    key: 'appearance',
                    label: '',
                    options: [{ key: 'open', label: t('sessionsFilter.appearanceSettings') }],
                    onSelect: () => router.navigate('/settings/appearance'),
                },
            ]}
        >
            <View style={styles.action}>
                <Icon name="filter-outline" size={22} style={styles.icon} />
            </View>
        </NativeSettingsMenu>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    header: { position: 'absolute', zIndex: 1, top: 0, right: 0, left: 0 },
    actions: { flexDirection: 'row', alignItems: 'center' },
    action: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
    icon: { color: theme.colors.header.tint },
    divider: { width: StyleSheet.hairlineWidth, height: 22, backgroundColor: theme.colors.divider },
}));
