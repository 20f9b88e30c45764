/** No path of another system begins like this. There a "\" is a letter of a name. */
const ON_WINDOWS = /^(?:[a-z]:|\\\\|~\\)/i;

export const isWindowsPath = (path: string): boolean => ON_WINDOWS.test(path);
