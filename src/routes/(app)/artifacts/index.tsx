/*
 * Puts the artifact list on its route, without any parameters.
 */
import { Artifacts } from '@/components/artifacts/Artifacts';

export default function ArtifactsScreen() {
    return <Artifacts />;
}
