import { memo } from 'react';
import { useUnistyles } from 'react-native-unistyles';
import { fileIconOf } from './fileIconOf';

/**
 * Lets the browser read the markup, which is far quicker than building a tree of views. The markup comes from the icon
 * table.
 */
export const FileIcon = memo(({ fileName, size = 24 }: { fileName: string; size?: number }) => {
    const { svg, color } = fileIconOf(fileName, useUnistyles().theme.dark);
    return (
        <div
            aria-hidden
            style={{ display: 'grid', flexShrink: 0, gridTemplate: `${size}px / ${size}px`, fill: color }}
            // biome-ignore lint/security/noDangerouslySetInnerHtml: the name only chooses among the table's icons
            dangerouslySetInnerHTML={{ __html: svg.replace('<svg', '<svg width="100%" height="100%"') }}
        />
    );
});
