/*
 * Lists the documents in the store, with a button for a new one. Rows appear as soon as the store
 * has any, even while the list is being asked for; only an empty list needs a notice. That notice
 * tells apart loading, failure and a truly empty list.
 */
import { router } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { GroupedList } from '@/components/kit/list/GroupedList';
import { Item } from '@/components/kit/list/Item';
import { PageNotice } from '@/components/kit/PageNotice';
import { Typography } from '@/constants/Typography';
import type { Artifact } from '@/sync/records';
import { useArtifacts } from '@/sync/storage/hooks/artifactHooks';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';
import { breaksAddress } from '@/utils/addresses/breaksAddress';
import { UNTITLED } from './artifactFields';
import { FAB, FAB_CLEARANCE } from './FAB';
import { useArtifactListing } from './useArtifactListing';

export function Artifacts() {
    const artifacts = useArtifacts();
    // Matters only while there are no rows, since documents already in the store stay visible
    // during a request.
    const isListing = useArtifactListing() === 'asking';
    return (
        <View style={styles.page}>
            {artifacts.length === 0 ? (
                <NoArtifacts isListing={isListing} />
            ) : (
                <GroupedList
                    groups={[{ entries: artifacts }]}
                    keyOf={({ id }) => id}
                    renderRow={(artifact, showDivider) => <ArtifactRow artifact={artifact} showDivider={showDivider} />}
                    footer={<View style={styles.clearance} />}
                />
            )}
            <FAB label={t('artifacts.new')} onPress={() => router.navigate('/artifacts/new')} />
        </View>
    );
}

/** If the list could not be loaded, the app goes on asking for it by itself. */
function NoArtifacts({ isListing }: { isListing: boolean }) {
    // An empty store alone does not prove that the account has no documents; this flag separates
    // that case from a list that never arrived.
    const isLoaded = useStorage((state) => state.artifactsLoaded);
    // Comes before the failure check, so that a new attempt after a failed one shows as loading,
    // not as an error.
    if (isListing) return <PageNotice isBusy text={t('artifacts.loading')} />;
    if (!isLoaded) return <PageNotice isFailure icon="alert-circle-outline" text={t('artifacts.error')} />;
    return (
        <PageNotice icon="document-text-outline" title={t('artifacts.empty')} text={t('artifacts.emptyDescription')} />
    );
}

/**
 * A press does nothing if the id would break the address, because the check then ends the
 * expression before the navigation. Other ids are encoded, so that a slash in one does not split
 * the path.
 */
function ArtifactRow({ artifact, showDivider }: { artifact: Artifact; showDivider: boolean }) {
    const { id, title, updatedAt } = artifact;
    return (
        <Item
            title={title || UNTITLED}
            titleStyle={!title && styles.untitled}
            subtitle={new Date(updatedAt).toLocaleDateString()}
            showDivider={showDivider}
            onPress={() => breaksAddress(id) || router.navigate(`/artifacts/${encodeURIComponent(id)}`)}
        />
    );
}

/**
 * The clearance is an empty footer that lets the last row scroll out from under the floating
 * button.
 */
const styles = StyleSheet.create((theme) => ({
    page: { flex: 1 },
    clearance: { height: FAB_CLEARANCE },
    untitled: { ...Typography.default('italic'), color: theme.colors.textSecondary },
}));
