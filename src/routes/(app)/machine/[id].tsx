/*
 * Takes the machine's id from the address and shows its detail view.
 */
import { useLocalSearchParams } from 'expo-router';
import { MachineDetail } from '@/components/machine/MachineDetail';

export default function MachineDetailScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <MachineDetail id={id} />;
}
