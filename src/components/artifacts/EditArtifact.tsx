import { router, Stack } from 'expo-router';
import { useState } from 'react';
import { PageNotice } from '@/components/kit/PageNotice';
import { useArtifact } from '@/sync/storage/hooks/artifactHooks';
import { loadUnsavedDocument } from '@/sync/storage/persistence';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { ownEntry } from '@/utils/values/ownEntry';
import { ArtifactForm } from './ArtifactForm';
import {
    type ArtifactFields,
    collides,
    differsFrom,
    fieldsOf,
    isNewerThan,
    movedOnto,
    type SeenArtifact,
} from './artifactFields';
import { useArtifactListing } from './useArtifactListing';
import { useStoredOnLeave } from './useStoredOnLeave';
import { useWholeArtifact } from './useWholeArtifact';

/**
 * The fields follow the document until the first keystroke. From then on they keep what was typed, whatever happens to
 * the document. If somebody else has changed it, the user is warned when saving, and a field that they have not touched
 * takes the newer text.
 */
export function EditArtifact({ id }: { id: string }) {
    const stored = useArtifact(id);
    const listing = useArtifactListing(stored === null);
    const whole = useWholeArtifact(stored);
    const [left] = useState(() => loadUnsavedDocument(id));
    const [typed, setTyped] = useState<ArtifactFields | undefined>(left ?? undefined);
    const [filling, setFilling] = useState<SeenArtifact | undefined>(
        left?.seen ?? (whole?.kind === 'loaded' ? whole.artifact : undefined),
    );
    const unsaved = typed && filling && differsFrom(typed, filling) ? { ...typed, seen: filling } : null;
    const forget = useStoredOnLeave(id, unsaved);
    if (whole?.kind === 'loaded' && whole.artifact !== filling) {
        const { artifact } = whole;
        if (!typed) setFilling(artifact);
        // The fields come from before the end of the app, and nothing has been typed since. So what somebody else has
        // written meanwhile is shown, too.
        else if (typed === left && filling && isNewerThan(artifact, filling) && !collides(artifact, filling, typed)) {
            setTyped(movedOnto(artifact, filling, typed));
            setFilling(artifact);
        }
    }

    if (!filling || (!typed && (!whole || whole.kind === 'failed'))) {
        const isLoading = whole ? whole.kind !== 'failed' : listing === 'asking';
        const headerTitle = t(isLoading ? 'artifacts.loading' : 'common.error');
        return (
            <>
                <Stack.Screen options={{ headerTitle, headerRight: undefined }} />
                <PageNotice
                    isBusy={isLoading}
                    text={isLoading ? '' : t(whole || listing === 'failed' ? 'artifacts.error' : 'artifacts.notFound')}
                />
            </>
        );
    }

    const fields = typed ?? fieldsOf(filling);
    const save = async (title: string | null, body: string | null) => {
        // A changed document comes into the list without its text. So the whole document is fetched, to find out what
        // somebody else has written.
        const latest = whole && (whole.kind === 'loaded' ? whole.artifact : await sync.fetchArtifactWithBody(id));
        if (whole && !latest) throw new Error('The newest text could not be fetched');
        if (latest && isNewerThan(latest, filling)) {
            // The user is warned now, so their next Save may write over the other text.
            setTyped(movedOnto(latest, filling, fields));
            setFilling(latest);
            throw new Error('Somebody else has changed the document');
        }
        // The update is based on the versions in the store, and a newer one may have arrived there during the fetch.
        const held = ownEntry(storage.getState().artifacts, id);
        if (held && isNewerThan(held, filling)) throw new Error('Somebody else has just changed the document');
        await sync.updateArtifact(id, title, body, stored?.sessions, stored?.draft).catch((error: unknown) => {
            // The change that was in the way may be one that this phone does not know yet.
            sync.fetchArtifactsList().catch(() => {});
            throw error;
        });
    };
    return (
        <ArtifactForm
            headerTitle={t('artifacts.edit')}
            fields={fields}
            onChange={setTyped}
            canSave={stored ? differsFrom(fields, stored) : listing !== 'asking'}
            isUnsaved={differsFrom(fields, filling)}
            save={save}
            failure={t('artifacts.updateError')}
            forget={forget}
            leave={() => router.back()}
        />
    );
}
