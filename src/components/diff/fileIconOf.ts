import { getIcon } from 'seti-icons';

const LIGHT = {
    blue: '#268bd2',
    grey: '#6b7280',
    'grey-light': '#9ca3af',
    green: '#059669',
    orange: '#d97706',
    pink: '#db2777',
    purple: '#7c3aed',
    red: '#dc2626',
    white: '#374151',
    yellow: '#eab308',
    ignore: '#9ca3af',
};

const DARK: typeof LIGHT = {
    blue: '#268bd2',
    grey: '#eee',
    'grey-light': '#839496',
    green: '#4bae4f',
    orange: '#cb4b16',
    pink: '#d33682',
    purple: '#6c71c4',
    red: '#dc322f',
    white: '#fdf6e3',
    yellow: '#ffcb29',
    ignore: '#586e75',
};

/**
 * No file system has longer names. The table's search starts again at each dot, so a longer one could take very long.
 */
const LONGEST_NAME = 255;

/** The markup of a file's icon, and the colour to fill it with. */
export function fileIconOf(fileName: string, isDark: boolean): { svg: string; color: string } {
    const found = getIcon(fileName.slice(-LONGEST_NAME));
    // For some files the table names an icon that it does not contain. These get the default icon.
    const { svg, color } = found.svg ? found : getIcon('');
    const palette = isDark ? DARK : LIGHT;
    // A few icons have a black of their own, which could not be seen in a dark theme.
    return { svg: svg.replace(/<style>.*?<\/style>| class="[^"]*"/g, ''), color: palette[color] ?? palette.white };
}
