import { Slot } from 'expo-router';
import { memo, useEffect } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { HeaderInsetContext } from '@/components/kit/header/headerInset';
import { useBrowserNavigationStore } from '@/hooks/navigation/browserNavigation';
import { useLocalSetting } from '@/sync/storage/hooks/accountHooks';
import { sidebarWidth } from '@/utils/sidebarWidth';
import { HEADER_CONTROLS_WIDTH, SidebarHeaderControls } from './SidebarHeaderControls';
import { SidebarView } from './SidebarView';
import { useIsSidebarShown } from './useIsSidebarShown';

/** The screens, with the sidebar beside them on a tablet. They stay mounted when the sidebar comes or goes. */
export const SidebarNavigator = memo(() => {
    const isShown = useIsSidebarShown();
    const width = sidebarWidth(useLayoutDimensions().width);
    const isZen = useLocalSetting('zenMode');
    useEffect(() => useBrowserNavigationStore.setState({ isBesideSidebar: isShown }), [isShown]);
    return (
        <View style={styles.window}>
            {isShown ? (
                <View style={[{ width }, isZen && styles.hidden]}>
                    <SidebarView />
                </View>
            ) : null}
            <View style={styles.screens}>
                <HeaderInsetContext value={isShown && isZen ? HEADER_CONTROLS_WIDTH : 0}>
                    <Slot />
                </HeaderInsetContext>
            </View>
            {isShown ? <SidebarHeaderControls /> : null}
        </View>
    );
});

const styles = StyleSheet.create({
    window: { flex: 1, flexDirection: 'row' },
    // The hidden sidebar stays mounted, and comes back as it was. Nothing in it can take the focus meanwhile.
    hidden: { display: 'none' },
    screens: { flex: 1, overflow: 'hidden' },
});
