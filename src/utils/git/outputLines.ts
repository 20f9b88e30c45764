/** The lines of a command's output. Blanks at their ends are kept: they may belong to a path, or be a status. */
export function outputLines(output: string): string[] {
    return output.split('\n').filter((line) => line !== '');
}
