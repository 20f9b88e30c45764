/*
 * Takes the artifact's id from the address and shows its detail view.
 */
import { useLocalSearchParams } from 'expo-router';
import { ArtifactDetail } from '@/components/artifacts/ArtifactDetail';

export default function ArtifactDetailScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <ArtifactDetail id={id} />;
}
