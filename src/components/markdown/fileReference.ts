/** The line in a file, or several: "index.ts:12", "index.ts:12:5", "index.ts#L12-L20". */
const LINES = /(?::|#L)(\d+(?:[:-]L?\d+)?)$/;

/**
 * How a link to a file reads, which cannot be followed here. Files in several folders may share a name, and some agents
 * write nothing else. So a bare name gets its folder and its line, as in "checkout/index.ts:12". Any other label stays,
 * also a plain word, as in "see the [config](docs/config)".
 */
export function fileReference(label: string, address: string): string {
    const path = address.replace(LINES, '').replace(/#.*/, '').replaceAll('%20', ' ');
    const [name = '', folder = ''] = path.split(/[/\\]/).reverse();
    if (!/[.A-Z]/.test(name) || label.replace(LINES, '') !== name) return label;
    const line = label === name ? LINES.exec(address)?.[1]?.replace('L', '') : null;
    const place = line ? `${name}:${line}` : label;
    return /^\.*$/.test(folder) ? place : folder + path.charAt(path.length - name.length - 1) + place;
}
