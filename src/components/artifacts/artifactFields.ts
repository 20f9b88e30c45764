import type { Artifact } from '@/sync/records';

export const UNTITLED = 'Untitled';

/** A document as it stands in the form. */
export interface ArtifactFields {
    title: string;
    body: string;
}

export const EMPTY_FIELDS: ArtifactFields = { title: '', body: '' };

type Texts = Pick<Artifact, 'title' | 'body'>;

export const fieldsOf = ({ title, body }: Texts): ArtifactFields => ({ title: title ?? '', body: body ?? '' });

export const differsFrom = (fields: ArtifactFields, stored: Texts): boolean =>
    (fields.title || null) !== stored.title || (fields.body || null) !== stored.body;

/** Applies typed fields to a newer state of the document: a field that nobody has touched takes the newer text. */
export const movedOnto = (newer: Texts, earlier: Texts, { title, body }: ArtifactFields): ArtifactFields => {
    const [before, now] = [fieldsOf(earlier), fieldsOf(newer)];
    return {
        title: title === before.title ? now.title : title,
        body: body === before.body ? now.body : body,
    };
};

/** Whether somebody else has written other words in a field in which the user has typed. */
export const collides = (newer: Texts, earlier: Texts, typed: ArtifactFields): boolean => {
    const [before, now] = [fieldsOf(earlier), fieldsOf(newer)];
    return (['title', 'body'] as const).some(
        (name) => now[name] !== before[name] && typed[name] !== before[name] && typed[name] !== now[name],
    );
};

/** Null when there is nothing to save. */
export function toSaved(fields: ArtifactFields): { title: string | null; body: string | null } | null {
    const title = fields.title.trim() || null;
    const body = fields.body.trim() || null;
    return title || body ? { title, body } : null;
}

export type Versions = Pick<Artifact, 'headerVersion' | 'bodyVersion'>;
export type SeenArtifact = Texts & Versions;

/** Whether somebody has changed the document since the user saw it. A list may leave out the version of the body. */
export const isNewerThan = (stored: Versions, seen: Versions): boolean =>
    stored.headerVersion > seen.headerVersion || (stored.bodyVersion ?? 0) > (seen.bodyVersion ?? 0);
