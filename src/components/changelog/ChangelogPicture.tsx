import { ownEntry } from '@/utils/values/ownEntry';
import { MouseOnThePhone } from './MouseOnThePhone';

const pictures = { 'images/mouse-on-the-phone.webp': MouseOnThePhone };

/** Draws the picture that an entry names by its path, or nothing if the app does not have that picture. */
export function ChangelogPicture({ path, size }: { path: string; size: number }) {
    const Picture = ownEntry(pictures, path);
    return Picture ? <Picture size={size} /> : null;
}
