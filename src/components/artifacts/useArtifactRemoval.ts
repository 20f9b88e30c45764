/*
 * Takes one document from the question to the way back. The busy flag goes up only after the user
 * agrees and comes down only on a failure, so after a success it stays up while the screen is
 * being left.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { saveUnsavedDocument } from '@/sync/storage/persistence';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { removeArtifact } from './removeArtifact';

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
            await removeArtifact(id);
            // Comes after the deletion, so that a failed attempt keeps the unsaved text stored
            // under this id.
            saveUnsavedDocument(id, null);
        } catch (error) {
            console.error('Failed to delete artifact:', summarizeError(error));
            tellFailure('Failed to delete artifact');
            return setDeleting(false);
        }
        // Going back acts on the current place in the navigation, so it waits for whenShown first.
        await whenShown();
        router.back();
    };
    return [isDeleting, remove];
}
