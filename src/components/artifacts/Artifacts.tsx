import { router } from 'expo-router';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { GroupedList } from '@/components/kit/list/GroupedList';
import { Item } from '@/components/kit/list/Item';
import { PageNotice } from '@/components/kit/PageNotice';
import { Typography } from '@/constants/Typography';
import type { Artifact } from '@/sync/records';
import { useArtifacts } from '@/sync/storage/hooks/artifactHooks';
import { t } from '@/text/t';
import { breaksAddress } from '@/utils/addresses/breaksAddress';
import { UNTITLED } from './artifactFields';
import { FAB, FAB_CLEARANCE } from './FAB';
import { useArtifactListing } from './useArtifactListing';

export function Artifacts() {
    const artifacts = useArtifacts();
    const isListing = useArtifactListing();
    const nothing = isListing ? (
        <PageNotice isBusy text={t('artifacts.loading')} />
    ) : (
        <PageNotice icon="document-text-outline" title={t('artifacts.empty')} text={t('artifacts.emptyDescription')} />
    );
    return (
        <View style={styles.page}>
            {artifacts.length === 0 ? (
                nothing
            ) : (
                <GroupedList
                    groups={[{ entries: artifacts }]}
                    keyOf={({ id }) => id}
                    renderRow={drawRow}
                    footer={<View style={styles.clearance} />}
                />
            )}
            <FAB label={t('artifacts.new')} onPress={() => router.push('/artifacts/new')} />
        </View>
    );
}

function drawRow({ id, title, updatedAt }: Artifact, showDivider: boolean) {
    return (
        <Item
            title={title || UNTITLED}
            titleStyle={!title && styles.untitled}
            subtitle={new Date(updatedAt).toLocaleDateString()}
            showDivider={showDivider}
            onPress={() => breaksAddress(id) || router.push(`/artifacts/${encodeURIComponent(id)}`)}
        />
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1 },
    clearance: { height: FAB_CLEARANCE },
    untitled: { ...Typography.default('italic'), color: theme.colors.textSecondary },
}));
