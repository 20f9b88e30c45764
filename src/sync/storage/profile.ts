/*
 * Describes an account's profile and reads it field by field, so that one bad field does not lose
 * the rest. The parser starts from fresh defaults and overwrites them with what the schema
 * accepts. The getters then pick what to show, give GitHub's values where the profile has none of
 * its own, and end in null.
 */
import { z } from 'zod';
import { isFields } from '@/utils/values/fields';
import { nullishText, number, optionalText, text, texts, words } from '@/wire/fields';
import { readRecord } from '@/wire/readRecord';

export const ImageRefSchema = z.object({
    width: number,
    height: number,
    thumbhash: optionalText,
    path: text,
    url: text,
});
export type ImageRef = z.infer<typeof ImageRefSchema>;

export const GitHubProfileSchema = z.object({
    id: number,
    login: words,
    // GitHub gives null for what its user has not made public.
    name: words.nullish(),
    avatar_url: text,
    email: nullishText,
    bio: words.nullish(),
});
export type GitHubProfile = z.infer<typeof GitHubProfileSchema>;

/** The account as the relay knows it. */
export const ProfileSchema = z.object({
    id: text,
    timestamp: number,
    firstName: words.nullable(),
    lastName: words.nullable(),
    avatar: ImageRefSchema.nullable(),
    github: GitHubProfileSchema.nullable(),
    connectedServices: texts.default(() => []),
});
export type Profile = z.infer<typeof ProfileSchema>;

/**
 * Each call makes a new object and array, because profileParse writes into the result.
 */
export const createProfileDefaults = (): Profile => ({
    id: '',
    timestamp: 0,
    firstName: null,
    lastName: null,
    avatar: null,
    github: null,
    connectedServices: [],
});

export const profileDefaults: Readonly<Profile> = Object.freeze(createProfileDefaults());

/** Reads a profile. A field that cannot be read gets its default and costs no other. */
export function profileParse(input: unknown): Profile {
    const profile: Record<string, unknown> = createProfileDefaults();
    const given = isFields(input) ? input : {};
    // Goes by the schema's keys, so unknown keys of the input are dropped.
    for (const [key, schema] of Object.entries(ProfileSchema.shape)) {
        // An absent field keeps its default without an error line, so the schema's own default for
        // connectedServices is not reached here.
        if (given[key] === undefined) continue;
        const read = readRecord<unknown>(schema, given[key]);
        if (read.success) profile[key] = read.data;
        else console.error(`Failed to parse the profile's ${key}:`, read.error);
    }
    return profile as Profile;
}

export function getDisplayName(profile: Profile): string | null {
    // Null and empty parts go before the join, so 'Ada' with no last name gets no trailing space.
    // Two empty parts give '', which falls through to GitHub's name and then the login.
    const name = [profile.firstName, profile.lastName].filter(Boolean).join(' ');
    return name || profile.github?.name || profile.github?.login || null;
}

export function getAvatarUrl(profile: Profile): string | null {
    return profile.avatar?.url || profile.github?.avatar_url || null;
}

export function getBio(profile: Profile): string | null {
    return profile.github?.bio || null;
}
