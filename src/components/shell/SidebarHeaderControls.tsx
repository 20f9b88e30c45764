import { useRouter } from 'expo-router';
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { selectedButton } from '@/components/kit/buttons/selectedButton';
import { useHeaderHeight } from '@/components/kit/dimensions/useLayoutDimensions';
import { Icon } from '@/components/kit/Icon';
import { goBackInShell, useCanGoBackInShell } from '@/hooks/navigation/browserNavigation';
import { useSafeArea } from '@/platform/screen/safeArea';
import { useLocalSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';

const BUTTON = 44;
const MARGIN = 4;
const HEADER_MARGIN = 16;

/** The width that the controls take beyond a header's own margin. */
export const HEADER_CONTROLS_WIDTH = MARGIN + 2 * BUTTON - HEADER_MARGIN;

/** Stands above the sidebar, and stays when the sidebar is hidden. Touches beside the buttons reach what lies below. */
export const SidebarHeaderControls = memo(() => {
    const router = useRouter();
    const height = useHeaderHeight();
    const { top } = useSafeArea();
    const canGoBack = useCanGoBackInShell();
    const [isZen, setZen] = useLocalSettingMutable('zenMode');
    return (
        <View style={[styles.band, { top, height }]}>
            <Pressable
                role="button"
                aria-label={t('zen.toggle')}
                {...selectedButton(isZen)}
                style={styles.button}
                onPress={() => setZen(!isZen)}
            >
                <Icon name="flower-outline" size={18} style={isZen ? styles.active : styles.icon} />
            </Pressable>
            <Pressable
                role="button"
                aria-label={t('common.back')}
                disabled={!canGoBack}
                style={[styles.button, !canGoBack && styles.disabled]}
                onPress={() => goBackInShell(router)}
            >
                <Icon name="chevron-back" size={20} style={styles.icon} />
            </Pressable>
        </View>
    );
});

const styles = StyleSheet.create((theme) => ({
    band: {
        position: 'absolute',
        zIndex: 1100,
        left: 0,
        right: 0,
        flexDirection: 'row',
        alignItems: 'center',
        paddingHorizontal: MARGIN,
        pointerEvents: 'box-none',
        _web: { pointerEvents: 'none' },
    },
    button: { width: BUTTON, height: BUTTON, alignItems: 'center', justifyContent: 'center', pointerEvents: 'auto' },
    disabled: { opacity: 0.3 },
    icon: { color: theme.colors.header.tint },
    active: { color: theme.colors.textLink },
}));
