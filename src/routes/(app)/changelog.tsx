/*
 * Puts the changelog on its route; the stack supplies its title.
 */
import { Changelog } from '@/components/changelog/Changelog';

export default function ChangelogScreen() {
    return <Changelog />;
}
