/*
 * Builds the page of one computer from its record in the store and the actions of
 * useMachineActions. The record and the busy flags are handed down to the groups, which report
 * presses back through callbacks. When the record leaves the store, the page keeps the last one if
 * a deletion is running or done, and otherwise turns to a notice.
 */
import { Stack, useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { RefreshControl } from 'react-native';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { ItemList } from '@/components/kit/list/ItemList';
import { PageNotice } from '@/components/kit/PageNotice';
import { useMachine } from '@/sync/storage/hooks/machineHooks';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';
import { AvailabilityGroup } from './AvailabilityGroup';
import { IdentityGroup } from './IdentityGroup';
import { LatestSessionsGroup } from './LatestSessionsGroup';
import { RemovalGroup } from './RemovalGroup';
import { StatusGroup } from './StatusGroup';
import { refreshMachines, useMachineActions } from './useMachineActions';

/** All that is known of a computer, and what can be done with it. */
export function MachineDetail({ id }: { id: string }) {
    const router = useRouter();
    const navigation = useNavigation();
    const [isDeleted, setDeleted] = useState(false);
    // Runs only after a deletion that succeeded. The flag stays set when isDeleting has ended, so
    // the page keeps its content until it is closed.
    const actions = useMachineActions(id, () => {
        setDeleted(true);
        // If the person has opened another screen meanwhile, going back would close that one
        // instead.
        if (navigation.isFocused()) router.back();
    });
    // The store can lose the machine before the callback above has run; isDeleting covers that
    // gap.
    const machine = useMachineUntilGone(id, isDeleted || actions.isDeleting);
    const [isRefreshing, setRefreshing] = useState(false);
    const refresh = async () => {
        setRefreshing(true);
        // A failed fetch is caught inside refreshMachines, so the spinner is taken away then as
        // well.
        await refreshMachines();
        setRefreshing(false);
    };
    if (!machine) return <MissingMachine />;

    const { metadata } = machine;
    return (
        <>
            <Stack.Screen
                options={{
                    headerTitle: metadata?.displayName || metadata?.host || 'unknown machine',
                    headerRight: () => (
                        // A name cannot be written into a record that cannot be read.
                        <HeaderButton
                            icon="pencil-outline"
                            label={t('machine.renameTitle')}
                            disabled={actions.isRenaming || !metadata}
                            onPress={actions.rename}
                        />
                    ),
                }}
            />
            <ItemList refreshControl={<RefreshControl refreshing={isRefreshing} onRefresh={refresh} />}>
                <StatusGroup machine={machine} isStopping={actions.isStopping} onStop={actions.stopDaemon} />
                {metadata?.cliAvailability ? <AvailabilityGroup availability={metadata.cliAvailability} /> : null}
                <LatestSessionsGroup machineId={id} />
                <IdentityGroup machine={machine} />
                <RemovalGroup isDeleting={actions.isDeleting} onDelete={actions.remove} />
            </ItemList>
        </>
    );
}

/** Keeps the last state of a removed computer, to show it while the page slides away. */
function useMachineUntilGone(id: string, isLeaving: boolean) {
    const machine = useMachine(id);
    const [last, setLast] = useState(machine);
    // Setting state while rendering makes React render again at once; the comparison stops this
    // after one round. A missing machine does not overwrite the last one.
    if (machine && machine !== last) setLast(machine);
    return machine ?? (isLeaving ? last : null);
}

function MissingMachine() {
    // Before the machines have loaded, an absent one may still arrive, so the page shows that it
    // is busy.
    const isKnown = useStorage((state) => state.machinesLoaded);
    return (
        <>
            <Stack.Screen options={{ headerTitle: '', headerRight: undefined }} />
            {isKnown ? <PageNotice text="Machine not found" /> : <PageNotice isBusy />}
        </>
    );
}
