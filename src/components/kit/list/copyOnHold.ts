import type { ReactNode } from 'react';

export interface CopyableRow {
    /** The text to copy, or true to copy the row's detail, subtitle or title: the first of them that is a text. */
    copy?: boolean | string;
    title: string;
    subtitle?: ReactNode;
    detail?: string;
}

/** Only texts can be copied: a subtitle that is a view does not count. */
export function textToCopy({ copy, detail, subtitle, title }: CopyableRow): string {
    if (typeof copy === 'string') return copy;
    return [detail, subtitle].find((text): text is string => typeof text === 'string' && text !== '') ?? title;
}
