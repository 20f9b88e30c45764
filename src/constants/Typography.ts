/** Font families by role and weight. All but the system's own are registered before the first screen shows. */
export const FontFamilies = {
    default: {
        regular: 'IBMPlexSans-Regular',
        italic: 'IBMPlexSans-Italic',
        semiBold: 'IBMPlexSans-SemiBold',
    },
    mono: {
        regular: 'IBMPlexMono-Regular',
        italic: 'IBMPlexMono-Italic',
        semiBold: 'IBMPlexMono-SemiBold',
    },
    logo: {
        bold: 'BricolageGrotesque-Bold',
    },
    legacy: {
        spaceMono: 'SpaceMono',
        systemMono: 'monospace',
    },
} as const;

type FontWeight = keyof typeof FontFamilies.default;

/** Style fragments that hold only the family: a view merges one into its text style. */
export const Typography = {
    default: (weight: FontWeight = 'regular') => ({ fontFamily: FontFamilies.default[weight] }),
    mono: (weight: FontWeight = 'regular') => ({ fontFamily: FontFamilies.mono[weight] }),
    logo: () => ({ fontFamily: FontFamilies.logo.bold }),
};
