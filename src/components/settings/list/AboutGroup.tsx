/*
 * Shows the links about the app, the changelog and the version. The changelog opens inside the app
 * through the router, whereas the other links take their addresses from `build` and open outside
 * it. The version row doubles as the hidden switch for developer mode: useMultiClick counts its
 * presses and runs the callback that flips the local setting and reports the new state.
 */
import { useRouter } from 'expo-router';
import { StyleSheet } from 'react-native-unistyles';
import type { IconName } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { build } from '@/constants/build';
import { tellActionFailure } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { appManifest } from '@/platform/app/appManifest';
import { openExternalUrl } from '@/platform/system/externalUrl';
import { useLocalSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { trackWhatsNewClicked } from '@/sync/track';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { useMultiClick } from './useMultiClick';
import { formatBuildSubtitle, formatVersionLine, getBuildConfig } from './versionLines';

export function AboutGroup() {
    const router = useRouter();
    const openChangelog = () => {
        trackWhatsNewClicked();
        router.navigate('/changelog');
    };
    // Makes a row for an external page. Opening is asynchronous and can fail, so the rejection
    // goes to tellActionFailure instead of staying unhandled.
    const page = (title: string, icon: IconName, url: string, detail?: string) => (
        <Item
            title={title}
            detail={detail}
            icon={<RowIcon name={icon} />}
            onPress={() => openExternalUrl(url).catch(tellActionFailure)}
        />
    );
    return (
        <ItemGroup title={t('settings.about')} footer={t('settings.aboutFooter')}>
            <Item
                title={t('settings.whatsNew')}
                subtitle={t('settings.whatsNewSubtitle')}
                icon={<RowIcon name="sparkles-outline" />}
                onPress={openChangelog}
            />
            {page(t('settings.github'), 'logo-github', build.repositoryUrl, build.repositoryLabel)}
            {page(t('settings.reportIssue'), 'bug-outline', build.issuesUrl)}
            {page(t('settings.privacyPolicy'), 'shield-checkmark-outline', build.privacyUrl)}
            {page(t('settings.termsOfService'), 'document-text-outline', build.termsUrl)}
            <VersionRow />
        </ItemGroup>
    );
}

/** Shows the version. Ten quick presses on the row switch developer mode on or off. */
function VersionRow({ showDivider }: { showDivider?: boolean }) {
    const [isDeveloper, setDeveloper] = useLocalSettingMutable('devModeEnabled');
    // The first nine presses only raise the count, and each starts the 2000 ms wait again. The
    // tenth runs the callback and sets the count back to 0. After a pause of 2000 ms following,
    // say, the sixth press, ten more are needed.
    const press = useMultiClick(
        () => {
            // Flips the value seen by the latest render, so the same ten presses serve for both
            // directions.
            setDeveloper(!isDeveloper);
            // `isDeveloper` still holds the value from before the change, so true picks the
            // message that the mode is now off.
            const message = isDeveloper ? t('modals.developerModeDisabled') : t('modals.developerModeEnabled');
            Modal.alert(t('modals.developerMode'), message);
        },
        { requiredClicks: 10, resetTimeout: 2000 },
    );
    // Both the version line and the build line below it are derived from this one manifest.
    const manifest = appManifest.configuration();
    return (
        <Item
            title={t('common.version')}
            detail={formatVersionLine(manifest)}
            detailStyle={styles.version}
            subtitle={formatBuildSubtitle(getBuildConfig(manifest))}
            subtitleLines={0}
            icon={<RowIcon name="information-circle-outline" tone="quiet" />}
            showChevron={false}
            showDivider={showDivider}
            onPress={press}
        />
    );
}

// Small letters, so that the commit beside it fits into two lines.
const styles = StyleSheet.create({ version: { fontSize: 14, letterSpacing: 0 } });
