/*
 * Takes the artifact's id from the address and opens it for editing.
 */
import { useLocalSearchParams } from 'expo-router';
import { EditArtifact } from '@/components/artifacts/EditArtifact';

export default function EditArtifactScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <EditArtifact id={id} />;
}
