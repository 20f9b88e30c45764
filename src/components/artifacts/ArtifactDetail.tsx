/*
 * Shows one document with buttons to edit and delete it. The record comes from the store by its
 * id, and a hook turns it into the whole document, body included, which is then written back to
 * the store. A missing record makes the screen look to the listing before it reports an error.
 * Header and page both follow from the same loading, loaded or failed state, so they cannot
 * disagree.
 */
import { router, Stack } from 'expo-router';
import { useEffect } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { ItemList } from '@/components/kit/list/ItemList';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { Typography } from '@/constants/Typography';
import type { Artifact } from '@/sync/records';
import { useArtifact } from '@/sync/storage/hooks/artifactHooks';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { UNTITLED } from './artifactFields';
import { useArtifactListing } from './useArtifactListing';
import { useArtifactRemoval } from './useArtifactRemoval';
import { useWholeArtifact } from './useWholeArtifact';

export function ArtifactDetail({ id }: { id: string }) {
    const stored = useArtifact(id);
    // The flag tells the hook that this document is missing from the store. While the list is
    // being asked for, its absence does not yet count as a failure.
    const isListing = useArtifactListing(stored === null) === 'asking';
    const [isDeleting, remove] = useArtifactRemoval(id);
    // The fallback applies when the hook has no state to give. A running deletion then counts as
    // loading, so that the screen does not flash an error if the record vanishes before the screen
    // does.
    const whole = useWholeArtifact(stored) ?? ({ kind: isListing || isDeleting ? 'loading' : 'failed' } as const);
    const artifact = whole.kind === 'loaded' ? whole.artifact : null;
    // Writing to the store belongs in an effect, since it makes other components render.
    useEffect(() => {
        // Replaces only the record for which the body was fetched: a newer record may have arrived since this was
        // rendered.
        const { artifacts, updateArtifact } = storage.getState();
        // If the hook hands back the stored record itself, there is nothing to write. The last
        // check compares identity, not versions: any replacement of the record in the meantime
        // makes this result too old to store.
        if (artifact && artifact !== stored && artifacts[artifact.id] === stored) updateArtifact(artifact);
    }, [artifact, stored]);

    // A document that does not open can still be deleted.
    const buttons = () => (
        <View style={styles.buttons}>
            {artifact ? (
                <HeaderButton
                    icon="pencil-outline"
                    label={t('artifacts.edit')}
                    disabled={isDeleting}
                    onPress={() => router.navigate(`/artifacts/edit/${encodeURIComponent(id)}`)}
                />
            ) : null}
            <HeaderButton
                icon="trash-outline"
                label={t('artifacts.delete')}
                destructive
                disabled={isDeleting}
                onPress={remove}
            />
        </View>
    );
    const isLoading = whole.kind === 'loading';
    // An empty title falls back to the placeholder, but only for a loaded document; otherwise the
    // header names the state.
    const headerTitle = artifact ? artifact.title || UNTITLED : t(isLoading ? 'artifacts.loading' : 'common.error');
    return (
        <>
            <Stack.Screen options={{ headerTitle, headerRight: stored && !isLoading ? buttons : undefined }} />
            {artifact ? <ArtifactPage artifact={artifact} /> : null}
            {isLoading ? <PageNotice isBusy /> : null}
            {whole.kind === 'failed' ? (
                <PageNotice icon="alert-circle-outline" isFailure text={t('artifacts.error')} />
            ) : null}
        </>
    );
}

/**
 * The literal types are needed: as plain strings, these values would not fit the options of
 * toLocaleString.
 */
const DATE_LINE = { year: 'numeric', month: 'long', day: 'numeric', hour: '2-digit', minute: '2-digit' } as const;

/**
 * Takes a loaded document, so an empty body here means that there is no text, not that it is still
 * to be fetched.
 */
function ArtifactPage({ artifact: { id, title, body, updatedAt } }: { artifact: Artifact }) {
    return (
        <ItemList tabIndex={0}>
            <View style={styles.column}>
                <Text role="heading" style={[styles.title, !title && styles.absent]}>
                    {title || UNTITLED}
                </Text>
                <Text style={styles.date}>{new Date(updatedAt).toLocaleString(undefined, DATE_LINE)}</Text>
                <View style={styles.box}>
                    {body ? (
                        <MarkdownView markdown={body} messageId={id} />
                    ) : (
                        <Text style={styles.absent}>No content</Text>
                    )}
                </View>
            </View>
        </ItemList>
    );
}

/**
 * In the title's style list "absent" comes after "title", so its italic font and paler colour win
 * while the size stays.
 */
const styles = StyleSheet.create((theme) => ({
    buttons: { flexDirection: 'row' },
    column: { alignSelf: 'center', width: '100%', maxWidth: layout.maxWidth, gap: 8, padding: 16 },
    title: { ...Typography.default('semiBold'), fontSize: 28, lineHeight: 34, color: theme.colors.text },
    absent: { ...Typography.default('italic'), color: theme.colors.textSecondary },
    date: { fontSize: 14, color: theme.colors.textSecondary },
    box: {
        minHeight: 200,
        marginTop: 8,
        padding: 16,
        borderRadius: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
    },
}));
