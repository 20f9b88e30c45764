import { z } from 'zod';
import { nullishText, number, text, texts, words } from '@/wire/fields';

export const ImageRefSchema = z.object({
    width: number,
    height: number,
    thumbhash: text,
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

export function profileParse(input: unknown): Profile {
    const parsed = ProfileSchema.safeParse(input);
    if (parsed.success) return parsed.data;
    console.error('Failed to parse profile:', parsed.error);
    return createProfileDefaults();
}

export function getDisplayName(profile: Profile): string | null {
    const name = [profile.firstName, profile.lastName].filter(Boolean).join(' ');
    return name || profile.github?.name || profile.github?.login || null;
}

export function getAvatarUrl(profile: Profile): string | null {
    return profile.avatar?.url || profile.github?.avatar_url || null;
}

export function getBio(profile: Profile): string | null {
    return profile.github?.bio || null;
}
