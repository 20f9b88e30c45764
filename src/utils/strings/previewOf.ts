import { characterBoundary } from './characterBoundary';

const LONGEST_PREVIEW = 140;

/** The beginning of a text, such as a message, as running text. */
export function previewOf(message: string): string {
    const text = message.replace(/\s+/g, ' ').trim();
    if (text.length <= LONGEST_PREVIEW) return text;
    return `${text.slice(0, characterBoundary(text, LONGEST_PREVIEW))}…`;
}
