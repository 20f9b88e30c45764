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

/** No file system has longer ones, and the table reads a name again from each of its dots. */
const LONGEST_NAME = 255;

/** The markup of a file's icon, and the colour to fill it with. */
export function fileIconOf(fileName: string, isDark: boolean): { svg: string; color: string } {
    const found = getIcon(fileName.slice(-LONGEST_NAME));
    // The table names an icon that it does not have.
    const { svg, color } = found.svg ? found : getIcon('');
    const palette = isDark ? DARK : LIGHT;
    // A few bring a black of their own, which a dark theme would swallow.
    return { svg: svg.replace(/<style>.*?<\/style>| class="[^"]*"/g, ''), color: palette[color] ?? palette.white };
}
