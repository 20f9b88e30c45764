import { type SessionAvatarDescriptor, sameSessionAvatar } from '@/wire/sessionAvatar';
import type { Session } from '../../records';

/**
 * A session's picture comes with the list and with live updates, in any order. Where both sides know a revision, the
 * higher one is the newer. Else an update counts by its place in the account's stream of changes, and a list is older
 * than every update that came while it was fetched.
 */
export type AvatarFields = Pick<Session, 'avatarDescriptor' | 'avatarRevision' | 'avatarUpdateSeq' | 'avatar'>;

export interface AvatarUpdate {
    /** Undefined when the update says nothing about the picture. */
    avatar?: SessionAvatarDescriptor | null;
    avatarVersion?: number;
    seq: number;
}

/** The fields after the update, or null when it changes none of them. */
export function avatarAfterUpdate(
    held: AvatarFields,
    { avatar, avatarVersion, seq }: AvatarUpdate,
): AvatarFields | null {
    if (avatar === undefined) return null;
    const revision = avatarVersion ?? avatar?.version;
    const isNewer =
        revision === undefined || held.avatarRevision === undefined
            ? seq > (held.avatarUpdateSeq ?? -1)
            : revision > held.avatarRevision;
    if (!isNewer) return null;
    return { ...withDescriptor(held, avatar), avatarRevision: revision, avatarUpdateSeq: seq };
}

/** `before` is the session as the store held it when the list was asked for, `held` as it holds it now. */
export function avatarAfterList(
    listed: Pick<AvatarFields, 'avatarDescriptor' | 'avatarRevision'>,
    held: AvatarFields | undefined,
    before: AvatarFields | undefined,
): AvatarFields {
    if (!held) return { ...listed, avatar: null };
    const { avatarRevision, avatarUpdateSeq } = held;
    const heldIsNewer =
        avatarRevision === undefined || listed.avatarRevision === undefined
            ? avatarUpdateSeq !== before?.avatarUpdateSeq
            : avatarRevision > listed.avatarRevision;
    if (heldIsNewer) {
        const { avatarDescriptor, avatar } = held;
        return { avatarDescriptor, avatar, avatarRevision, avatarUpdateSeq };
    }
    return {
        ...withDescriptor(held, listed.avatarDescriptor ?? null),
        avatarRevision: listed.avatarRevision,
        avatarUpdateSeq,
    };
}

/** The loaded picture stays only while it is the one that the descriptor names. */
function withDescriptor(held: AvatarFields, avatarDescriptor: SessionAvatarDescriptor | null) {
    const isSame = sameSessionAvatar(avatarDescriptor, held.avatarDescriptor ?? null);
    return { avatarDescriptor, avatar: isSame ? held.avatar : null };
}
