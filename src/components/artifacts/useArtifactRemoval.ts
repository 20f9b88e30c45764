import { router } from 'expo-router';
import { useState } from 'react';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { deleteArtifact } from '@/sync/relay/resources/apiArtifacts';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { HttpError } from '@/utils/errors/httpError';

/** Asks, deletes the document and leaves its screen. */
export function useArtifactRemoval(id: string): [isDeleting: boolean, remove: () => Promise<void>] {
    const [isDeleting, setDeleting] = useState(false);
    const whenShown = useWhenShown();
    const remove = async () => {
        const options = { confirmText: t('artifacts.delete'), destructive: true };
        if (!(await Modal.confirm(t('artifacts.deleteConfirm'), t('artifacts.deleteConfirmDescription'), options)))
            return;
        setDeleting(true);
        try {
            await removeEverywhere(id);
        } catch (error) {
            console.error('Failed to delete artifact:', summarizeError(error));
            tellFailure('Failed to delete artifact');
            return setDeleting(false);
        }
        await whenShown();
        router.back();
    };
    return [isDeleting, remove];
}

async function removeEverywhere(id: string): Promise<void> {
    const credentials = sync.getCredentials();
    if (!credentials) throw new Error('Not authenticated');
    await deleteArtifact(credentials, id).catch((error: unknown) => {
        // Somebody else was quicker, or an attempt whose answer was lost.
        if (!(error instanceof HttpError && error.status === 404)) throw error;
    });
    storage.getState().deleteArtifact(id);
}
