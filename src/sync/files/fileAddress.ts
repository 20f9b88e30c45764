import { decodeBase64, encodeBase64 } from '@/encryption/base64';
import { decodeUTF8, encodeUTF8 } from '@/encryption/text';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';

/** What the address of the file screen asks for. */
export interface FileAddress {
    path: string;
    line: number | null;
    /** Only given with a line. */
    column: number | null;
}

export function getFileRoute(sessionId: string, path: string) {
    return `${getSessionRoute(sessionId)}/file?path=${encodeURIComponent(encodeBase64(encodeUTF8(path)))}` as const;
}

function decodePath(parameter: string): string {
    try {
        return decodeUTF8(decodeBase64(parameter));
    } catch (error) {
        console.error('Failed to decode file path:', error);
        return parameter;
    }
}

function positive(parameter: string | undefined): number | null {
    const number = Number.parseInt(parameter ?? '', 10);
    return number > 0 ? number : null;
}

export function readFileAddress(parameters: { path?: string; line?: string; column?: string }): FileAddress {
    const line = positive(parameters.line);
    // If a link repeats a parameter, its values come as a list.
    const path = decodePath(String(parameters.path ?? ''));
    return { path, line, column: line === null ? null : positive(parameters.column) };
}
