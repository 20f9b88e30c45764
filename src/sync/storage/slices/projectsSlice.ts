/*
 * Keeps the project records by id; both actions merge their input into the held map and hand the
 * result to changeHome.
 */
import { ownEntry } from '@/utils/values/ownEntry';
import type { LoadedAvatar } from '@/wire/sessionAvatar';
import type { Project } from '../../records';
import { mergeById } from '../collections';
import type { StateAccess } from '../storageState';

export interface ProjectsSlice {
    projects: Record<string, Project>;

    applyProjects: (projects: readonly Project[], replaceAll?: boolean) => void;
    applyProjectAvatar: (projectId: string, avatar: LoadedAvatar | null) => void;
}

export function createProjectsSlice({ get, changeHome }: StateAccess): ProjectsSlice {
    return {
        projects: {},

        applyProjects: (projects, replaceAll) =>
            changeHome({ projects: mergeById(get().projects, projects, replaceAll) }),
        applyProjectAvatar: (projectId, avatar) => {
            const project = ownEntry(get().projects, projectId);
            // An avatar for an id without a project is dropped, since a record made of the avatar
            // alone would lack the other fields. Null is stored as the avatar too.
            if (project) changeHome({ projects: mergeById(get().projects, [{ ...project, avatar }]) });
        },
    };
}
