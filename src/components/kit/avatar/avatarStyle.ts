/** In the order in which the settings offer them. */
export const AVATAR_STYLES = ['brutalist', 'gradient'] as const;
export type AvatarStyle = (typeof AVATAR_STYLES)[number];

export const DEFAULT_AVATAR_STYLE: AvatarStyle = 'brutalist';

/** The stored setting may name a style that this version does not know. */
export const normalizeAvatarStyle = (value: string | null | undefined): AvatarStyle =>
    AVATAR_STYLES.find((style) => style === value) ?? DEFAULT_AVATAR_STYLE;
