/*
 * Gathers the project ids that the held sessions name, requests those records, decrypts them and
 * hands the opened ones to the store together with their pictures.
 */
import {
    type DecryptedProject,
    decryptProjectRecord,
    fetchProjects as requestProjects,
} from '../../relay/resources/apiProjects';
import type { EngineContext } from '../engineContext';

/** Fetches the projects that sessions belong to. */
export async function fetchProjects(engine: EngineContext): Promise<void> {
    const { account } = engine;
    if (!account) return;
    const ids = Object.values(engine.storage.getState().sessions).map(({ projectId }) => projectId);
    // Sessions often share a project: `p1`, null, `p1` becomes just `p1`.
    const named = [...new Set(ids.filter((id) => !!id))] as string[];
    const records = await requestProjects(account.credentials, named);

    const opened: DecryptedProject[] = [];
    for (const record of records) {
        // Caught for each record, so that one which does not open is left out and the others still
        // arrive.
        try {
            const project = await decryptProjectRecord(record, account.encryption);
            if (project) opened.push(project);
        } catch (error) {
            console.error(`Failed to decrypt project ${record.id}:`, error);
        }
    }
    const { projectPictures } = engine;
    // Has to come before the `get` calls below, which read the pictures from the same object.
    projectPictures.replace(opened);
    const projects = opened.map(({ project }) => ({ ...project, avatar: projectPictures.get(project.id) }));
    engine.storage.getState().applyProjects(projects, true);
}
