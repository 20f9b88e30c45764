import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Item, type ItemProps } from '@/components/kit/list/Item';
import { ItemGroup, type ItemGroupProps } from '@/components/kit/list/ItemGroup';
import { shouldShowOfflineMachinesBanner } from '@/components/onboarding/firstRunOnboarding';
import { useHasNoComputer } from '@/hooks/machine/useHasNoComputer';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useOfflineMachineTroubleshooting } from '@/hooks/machine/useOfflineMachineTroubleshooting';
import { useChangelog } from '@/hooks/useChangelog';
import { useNativeUpdate, useUpdates } from '@/hooks/useUpdates';
import { openExternalUrl } from '@/platform/system/externalUrl';
import { t } from '@/text/t';

/** The margins that a banner needs where it is shown. */
type BannerProps = Pick<ItemGroupProps, 'style' | 'headerStyle'>;

/** The banner disappears only after the changelog's screen has covered it. */
const READ_AFTER_MS = 1_000;

/** What the home has to say before its sessions: at most one warning and one piece of news. */
export function HomeListHeader(props: BannerProps) {
    return (
        <View>
            <OfflineMachinesBanner {...props} />
            <LinkComputerBanner {...props} />
            <UpdateBanner {...props} />
        </View>
    );
}

export function OfflineMachinesBanner(props: BannerProps) {
    const troubleshoot = useOfflineMachineTroubleshooting();
    const computers = useMachineChoices();
    const onlineMachineCount = computers.filter(({ online }) => online).length;
    if (!shouldShowOfflineMachinesBanner({ machineCount: computers.length, onlineMachineCount })) return null;
    const [first, second] = computers;
    return (
        <ItemGroup {...props}>
            <Item
                title={
                    first && !second
                        ? t('troubleshoot.bannerTitleOne', { name: first.name })
                        : t('troubleshoot.bannerTitleMany')
                }
                // A long name leaves no room on one line for what the sentence says of the computer.
                titleLines={3}
                subtitle={t('troubleshoot.bannerSubtitle')}
                icon={<Icon name="warning-outline" size={28} style={styles.warning} />}
                onPress={troubleshoot}
            />
        </ItemGroup>
    );
}

/**
 * There may still be sessions when the last computer is gone. A press leads to the settings, where a computer can be
 * linked.
 */
export function LinkComputerBanner(props: BannerProps) {
    const router = useRouter();
    if (!useHasNoComputer()) return null;
    return (
        <ItemGroup {...props}>
            <Item
                title={t('onboarding.linkTitle')}
                icon={<Icon name="desktop-outline" size={28} />}
                onPress={() => router.navigate('/settings')}
            />
        </ItemGroup>
    );
}

export function UpdateBanner(props: BannerProps) {
    const news = useNews();
    if (!news) return null;
    return (
        <ItemGroup {...props}>
            <Item {...news} />
        </ItemGroup>
    );
}

/** A new version in the store comes first, then new code for this version, then what is new in the running code. */
function useNews(): ItemProps | null {
    const router = useRouter();
    const updateUrl = useNativeUpdate();
    const { updateAvailable, reloadApp } = useUpdates();
    const { hasUnread, markAsRead } = useChangelog();
    const download = <Icon name="download-outline" size={28} style={styles.update} />;
    if (updateUrl) {
        return {
            title: t('updateBanner.nativeUpdateAvailable'),
            subtitle: t('updateBanner.tapToUpdatePlayStore'),
            icon: download,
            onPress: () => void openExternalUrl(updateUrl).catch(() => {}),
        };
    }
    if (updateAvailable) {
        return {
            title: t('updateBanner.updateAvailable'),
            subtitle: t('updateBanner.pressToApply'),
            icon: download,
            showChevron: false,
            onPress: () => void reloadApp(),
        };
    }
    if (!hasUnread) return null;
    return {
        title: t('updateBanner.whatsNew'),
        subtitle: t('updateBanner.seeLatest'),
        icon: <Icon name="sparkles-outline" size={28} />,
        onPress: () => {
            router.navigate('/changelog');
            setTimeout(markAsRead, READ_AFTER_MS);
        },
    };
}

const styles = StyleSheet.create((theme) => ({
    warning: { color: theme.colors.box.warning.text },
    update: { color: theme.colors.success },
}));
