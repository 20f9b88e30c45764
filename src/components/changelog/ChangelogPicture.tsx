import { ownEntry } from '@/utils/values/ownEntry';
import { MouseOnThePhone } from './MouseOnThePhone';

const pictures = { 'images/mouse-on-the-phone.webp': MouseOnThePhone };

/** A picture by the path that an entry gives it. Nothing for one that the app does not ship. */
export function ChangelogPicture({ path, size }: { path: string; size: number }) {
    const Picture = ownEntry(pictures, path);
    return Picture ? <Picture size={size} /> : null;
}
