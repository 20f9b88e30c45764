/*
 * Derives all styles of a file's header from four colours of the palette. Shared pieces are built
 * first and then spread into the named styles, where a later entry overrides an earlier one.
 */
import { StyleSheet } from 'react-native';
import { Typography } from '@/constants/Typography';
import { startCut } from '@/platform/screen/startCut';
import { memoizeLast } from '@/utils/values/memoizeLast';
import { rowTraits } from './rows/rowTraits';
import type { DiffPalette } from './useDiffPalette';

/**
 * The styles of a file's header. A screen holds dozens of headers, so they use plain styles, as the rows of a diff do.
 */
export const headerLook = memoizeLast(({ hunkBg, marker, text, textSecondary }: DiffPalette) => {
    const row = {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 8,
        paddingHorizontal: 12,
        paddingVertical: 4,
        backgroundColor: hunkBg,
    } as const;
    const plain = { ...Typography.mono(), ...rowTraits.flat, ...rowTraits.keepBlanks, fontSize: 12 };
    // The semibold face must come after `plain`, whose regular face it replaces.
    const bold = { ...plain, ...Typography.mono('semiBold') };
    const breaking = { ...Typography.mono('semiBold'), fontSize: 12.5, textAlign: 'left', color: text } as const;
    // Replaces the size 12 that comes from `plain` through `bold` with 10.5.
    const badge = { ...bold, fontSize: 10.5, textTransform: 'uppercase' } as const;
    // In `names` the folder may shrink and the name may not, so a long path loses part of its
    // folder first. Only a name wider than the whole row is held back, by `maxWidth`. A pressable
    // row is at least 44 high instead of 36, which leaves more room for a finger.
    return StyleSheet.create({
        row: { ...row, minHeight: 36 },
        pressableRow: { ...row, minHeight: 44 },
        chevron: { color: textSecondary },
        names: { flex: 1, flexDirection: 'row', alignItems: 'baseline', overflow: 'hidden' },
        folder: { ...plain, ...rowTraits.shorten, ...startCut.style, flexShrink: 1, color: textSecondary },
        name: { ...breaking, flexShrink: 0, maxWidth: '100%' },
        whole: { ...breaking, flex: 1, minWidth: 0, paddingVertical: 4 },
        wholeFolder: { ...Typography.mono(), color: textSecondary },
        new: { ...badge, color: marker.add },
        deleted: { ...badge, color: marker.del },
        renamed: { ...badge, color: textSecondary },
        additions: { ...plain, color: marker.add },
        deletions: { ...plain, color: marker.del },
    });
});
