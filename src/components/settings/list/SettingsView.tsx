/*
 * Stacks the groups of the main settings page in one scrolling list and passes scroll events to
 * the caller.
 */
import { type ScrollViewProps, View } from 'react-native';
import { ItemList } from '@/components/kit/list/ItemList';
import { AboutGroup } from './AboutGroup';
import { ConnectedAccountsGroup } from './ConnectedAccountsGroup';
import { FeaturesGroup } from './FeaturesGroup';
import { KeepAliveGroup } from './KeepAliveGroup';
import { PairingGroup } from './PairingGroup';
import { ProfileCard } from './ProfileCard';

interface Props {
    /**
     * Space for whatever covers the edges. It is padding inside the scrolled content, so rows can
     * still move beneath a bar.
     */
    topContentInset?: number;
    bottomContentInset?: number;
    onScroll?: ScrollViewProps['onScroll'];
}

/** The list that leads to all settings. */
export function SettingsView({ topContentInset = 0, bottomContentInset = 0, onScroll }: Props) {
    // A throttle of 16 ms allows about one scroll event per frame at 60 frames a second.
    return (
        <ItemList onScroll={onScroll} scrollEventThrottle={16}>
            <View style={{ paddingTop: topContentInset, paddingBottom: bottomContentInset }}>
                <ProfileCard />
                <PairingGroup />
                <ConnectedAccountsGroup />
                <FeaturesGroup />
                <KeepAliveGroup />
                <AboutGroup />
            </View>
        </ItemList>
    );
}
