import { Avatar } from '@/components/kit/avatar/Avatar';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';

interface Props {
    session: SessionRowData;
    size: number;
    monochrome: boolean;
}

/** The picture of a session, with the badge of its harness where the settings want one. */
export const SessionAvatar = ({ session, size, monochrome }: Props) => (
    <Avatar
        id={session.avatarId}
        size={size}
        bot={session.botId !== null}
        flavor={session.flavor}
        clientId={session.clientId}
        imageUrl={session.avatarUri}
        thumbhash={session.avatarThumbhash}
        badgeLocation="sessionList"
        monochrome={monochrome}
    />
);
