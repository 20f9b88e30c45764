/*
 * Joins the questions put to the person, the calls that change a computer and the notices that
 * follow. useJorviAction gives each action a busy flag and a function that starts it. Stopping and
 * deleting ask before the action starts, while renaming asks as its first step.
 */
import { useJorviAction } from '@/hooks/useJorviAction';
import { Modal } from '@/modal/Modal';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { errorMessage } from '@/utils/errors/errorMessage';
import { JorviError } from '@/utils/errors/jorviError';
import { deleteComputer, renameMachine, stopDaemon } from './machineActions';

/** If the list cannot be fetched, the app keeps showing the old one. */
export const refreshMachines = () =>
    sync.refreshMachines().catch((error: unknown) => console.warn('Failed to refresh machines:', errorMessage(error)));

function askForName(machineId: string): Promise<string | null> {
    // Read when the prompt opens, so it offers the name as it is then. The placeholder shows the
    // host, which is the name that a blank answer brings back.
    const metadata = storage.getState().machines[machineId]?.metadata;
    return Modal.prompt(t('machine.renameTitle'), t('machine.renameBody'), {
        defaultValue: metadata?.displayName,
        placeholder: metadata?.host || t('machine.renamePlaceholder'),
        cancelText: t('common.cancel'),
        confirmText: t('common.rename'),
    });
}

const confirmDeletion = () =>
    Modal.confirm(t('machine.deleteConfirmTitle'), t('machine.deleteConfirmMessage'), {
        cancelText: t('common.cancel'),
        confirmText: t('common.delete'),
        destructive: true,
    });

/** What a screen offers to do with a computer. Each action begins with a question to the person. */
export function useMachineActions(machineId: string, onDeleted: () => void) {
    const [isStopping, stop] = useJorviAction(async () => {
        // If stopping fails, the error leaves the action here: neither the alert nor the refresh
        // follows.
        Modal.alert('Daemon Stopped', await stopDaemon(machineId));
        await refreshMachines();
    });
    const [isRenaming, rename] = useJorviAction(async () => {
        const name = await askForName(machineId);
        // Only null ends the action. An empty string goes on, because it is a valid answer that
        // clears the name.
        if (name === null) return;
        try {
            await renameMachine(machineId, name);
        } catch (error) {
            // A rename sends the version of the stored record, so fetching the records anew lets
            // the next try start from the current one. It is not awaited, so the error is told
            // without delay.
            void refreshMachines();
            throw new JorviError(errorMessage(error, 'Failed to rename machine'), true);
        }
        Modal.alert(t('common.success'), 'Machine renamed successfully');
    });
    const [isDeleting, remove] = useJorviAction(async () => {
        // Throws if a machine could not be removed, and onDeleted is then not called, so the page
        // stays open.
        await deleteComputer(machineId);
        onDeleted();
    });
    return {
        isStopping,
        // Only opens the question. The action starts with the second button, so isStopping is not
        // set while the person decides.
        stopDaemon: () =>
            Modal.alert(t('machine.stopDaemonTitle'), t('machine.stopDaemonBody'), [
                { text: t('common.cancel'), style: 'cancel' },
                { text: 'Stop Daemon', style: 'destructive', onPress: stop },
            ]),
        isRenaming,
        rename,
        isDeleting,
        remove: async () => {
            if (await confirmDeletion()) remove();
        },
    };
}
