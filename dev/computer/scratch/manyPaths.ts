const AREAS = ['billing', 'search', 'accounts', 'gateway', 'reports', 'storage', 'mobile', 'editor', 'alerts', 'maps'];
const LAYERS = ['components', 'hooks', 'models', 'services', 'views', 'tests', 'utils'];
const THINGS = ['User', 'Invoice', 'Session', 'Token', 'Order', 'Route', 'Upload', 'Theme', 'Queue', 'Photo', 'Cache'];
const ROLES = [
    'List',
    'Card',
    'Store',
    'Parser',
    'Client',
    'Dialog',
    'Schema',
    'Worker',
    'Badge',
    'Form',
    'Log',
    'Map',
    'Row',
];

/**
 * The paths of a large project, folder by folder. All differ, but as many file names are alike as in a real project.
 */
export function manyPaths(count: number): string[] {
    const nth = (words: string[], index: number) => words[index % words.length];
    return Array.from({ length: count }, (_, index) => {
        const folder = Math.floor(index / 20);
        const module = Math.floor(folder / LAYERS.length);
        const name = `${nth(THINGS, index)}${nth(ROLES, index)}`;
        return `packages/${nth(AREAS, module)}-${Math.floor(module / AREAS.length)}/src/${nth(LAYERS, folder)}/${name}.ts`;
    });
}
