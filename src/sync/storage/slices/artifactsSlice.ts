/*
 * Holds the artifacts by id. Each write starts from the record held at that moment and passes a
 * new one to change, and only applyArtifacts marks the artifacts as loaded.
 */
import type { Artifact } from '../../records';
import { mergeById, without } from '../collections';
import type { StateAccess } from '../storageState';

export interface ArtifactsSlice {
    artifacts: Record<string, Artifact>;
    /** The relay has listed the artifacts. Before that, an empty record does not mean that there are none. */
    artifactsLoaded: boolean;

    applyArtifacts: (artifacts: readonly Artifact[]) => void;
    addArtifact: (artifact: Artifact) => void;
    updateArtifact: (artifact: Artifact) => void;
    deleteArtifact: (artifactId: string) => void;
}

export function createArtifactsSlice({ get, change }: StateAccess): ArtifactsSlice {
    // Adding and updating are the same merge by id, with a list of one.
    const put = (artifact: Artifact) => change({ artifacts: mergeById(get().artifacts, [artifact]) });
    return {
        artifacts: {},
        artifactsLoaded: false,

        // An empty list counts as well: it sets artifactsLoaded, which tells "there are none" from
        // "not known yet".
        applyArtifacts: (artifacts) => {
            const merged = mergeById(get().artifacts, artifacts);
            console.log(`Applied ${artifacts.length} artifacts`);
            console.log(`Artifacts held: ${Object.keys(merged).length}`);
            // Both fields go into one change, so that the loaded flag does not show beside the old
            // record.
            change({ artifacts: merged, artifactsLoaded: true });
        },
        addArtifact: put,
        updateArtifact: put,
        deleteArtifact: (artifactId) => change({ artifacts: without(get().artifacts, artifactId) }),
    };
}
