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

export const FontWeights = {
    regular: '400',
    semiBold: '600',
    bold: '700',
} as const;

type FontWeight = keyof typeof FontFamilies.default;

export const getDefaultFont = (weight: FontWeight = 'regular') => FontFamilies.default[weight];
export const getMonoFont = (weight: FontWeight = 'regular') => FontFamilies.mono[weight];
export const getLogoFont = () => FontFamilies.logo.bold;

/** Style fragments that hold only the family: a view merges one into its text style. */
export const Typography = {
    default: (weight: FontWeight = 'regular') => ({ fontFamily: getDefaultFont(weight) }),
    mono: (weight: FontWeight = 'regular') => ({ fontFamily: getMonoFont(weight) }),
    logo: () => ({ fontFamily: getLogoFont() }),
    header: () => ({ fontFamily: getDefaultFont('semiBold') }),
    body: () => ({ fontFamily: getDefaultFont('regular') }),
    legacy: {
        spaceMono: () => ({ fontFamily: FontFamilies.legacy.spaceMono }),
        systemMono: () => ({ fontFamily: FontFamilies.legacy.systemMono }),
    },
};
