/*
 * Puts the form for a new artifact on its route.
 */
import { NewArtifact } from '@/components/artifacts/NewArtifact';

export default function NewArtifactScreen() {
    return <NewArtifact />;
}
