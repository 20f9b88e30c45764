const STYLES = new RegExp(`${String.fromCharCode(27)}\\[[\\d;]*m`, 'g');

/** What a program printed for a terminal, without the codes for colours and other styles. */
export const withoutTerminalStyles = (output: string): string => output.replace(STYLES, '');
