import { Changelog } from '@/components/social/Changelog';

export default function ChangelogScreen() {
    return <Changelog />;
}
