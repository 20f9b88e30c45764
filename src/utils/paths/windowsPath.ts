/** No path of another system begins like this. There a "\" is a letter of a name. */
const ON_WINDOWS = /^(?:[a-z]:|\\\\|~\\)/i;

export const isWindowsPath = (path: string): boolean => ON_WINDOWS.test(path);

/**
 * Whether a computer runs Windows, as the name of its system or one of its folders tells. "/work" is a folder on Windows,
 * too, so the user's home may have to tell.
 */
export const runsWindows = (system: string | undefined, ...folders: (string | undefined)[]): boolean =>
    system?.toLowerCase() === 'win32' || folders.some((folder) => isWindowsPath(folder ?? ''));

/**
 * Windows takes "c:/work" for "C:\work", which is how it writes the folder itself. Keys that outlast the app's end are
 * made of this spelling, so that they stay what they are for nearly every folder.
 */
export const usualSpelling = (path: string): string =>
    isWindowsPath(path) ? path.charAt(0).toUpperCase() + path.slice(1).replaceAll('/', '\\') : path;

/** The same for all spellings of a folder. Windows does not tell capital letters from small ones either. */
export const folderKey = (path: string): string => (isWindowsPath(path) ? usualSpelling(path).toLowerCase() : path);
