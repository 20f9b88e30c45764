/*
 * Keeps one entry for each current project that has a picture, and loads what is missing.
 * `replace` builds a new map, carries over the entries whose file, version and key are unchanged,
 * and starts a load for the others. A load recognizes by the identity of its entry whether the
 * result is still wanted; if so, it is stored for `get` and published.
 */
import type { LoadedAvatar } from '@/wire/sessionAvatar';
import type { DecryptedProject, ProjectAvatarDescriptor } from '../../relay/resources/apiProjects';

interface HeldPicture {
    descriptor: ProjectAvatarDescriptor;
    dataKey: Uint8Array | null;
    /** Null until it is loaded. */
    avatar: LoadedAvatar | null;
    isLoading: boolean;
}

interface Environment {
    load(projectId: string, picture: ProjectAvatarDescriptor, dataKey: Uint8Array | null): Promise<LoadedAvatar | null>;
    publish(projectId: string, avatar: LoadedAvatar): void;
}

/** The pictures of the current projects. Each is loaded once, and again when its version or its key changes. */
export class ProjectPictures {
    private held = new Map<string, HeldPicture>();

    constructor(private readonly environment: Environment) {}

    /** Keeps only the pictures of these projects, and starts to load those that are missing. */
    replace(records: readonly DecryptedProject[]): void {
        const held = new Map<string, HeldPicture>();
        for (const { project, avatar: descriptor, dataKey } of records) {
            if (!descriptor) continue;
            // The same object has to be carried over, not a copy: a running load compares it by
            // identity and would otherwise drop its result.
            const previous = this.held.get(project.id);
            const isSame = previous && isSamePicture(previous, descriptor, dataKey);
            held.set(project.id, isSame ? previous : { descriptor, dataKey, avatar: null, isLoading: false });
        }
        this.held = held;
        for (const [projectId, picture] of held) void this.load(projectId, picture);
    }

    get(projectId: string): LoadedAvatar | null {
        return this.held.get(projectId)?.avatar ?? null;
    }

    private async load(projectId: string, picture: HeldPicture): Promise<void> {
        // `replace` calls this for every entry, loaded or not. After a failure both fields are
        // unset, so the next `replace` tries again.
        if (picture.avatar || picture.isLoading) return;
        picture.isLoading = true;
        const { descriptor, dataKey } = picture;
        const avatar = await this.environment.load(projectId, descriptor, dataKey).catch(() => null);
        picture.isLoading = false;
        // If version 2 replaced version 1 during the load, the map holds another object and the
        // late picture is dropped. The same happens when the project is gone.
        if (!avatar || this.held.get(projectId) !== picture) return;
        picture.avatar = avatar;
        this.environment.publish(projectId, avatar);
    }
}

function isSamePicture(held: HeldPicture, { ref, version }: ProjectAvatarDescriptor, dataKey: Uint8Array | null) {
    return held.descriptor.ref === ref && held.descriptor.version === version && isSameKey(held.dataKey, dataKey);
}

function isSameKey(first: Uint8Array | null, second: Uint8Array | null): boolean {
    // A missing key equals only another missing key. Arrays are compared byte by byte, since `===`
    // would tell apart two arrays with the same content.
    if (first === null || second === null) return first === second;
    return first.length === second.length && first.every((byte, index) => byte === second[index]);
}
