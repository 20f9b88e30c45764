import { useRouter } from 'expo-router';
import { Pressable } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { useIsSidebarShown } from '@/components/shell/useIsSidebarShown';
import { leaveScreen } from '@/hooks/navigation/leaveScreen';
import type { Session } from '@/sync/records';
import { getSessionAvatarId } from '@/sync/sessions/sessionPicture';
import { useSessionAvatar } from '@/sync/storage/hooks/sessionHooks';
import { useSessionGitStatus } from '@/sync/storage/hooks/workingCopyHooks';
import { t } from '@/text/t';
import { getSessionRoute } from '@/utils/addresses/notificationRouting';
import type { Metadata } from '@/wire/metadata';
import type { ScreenState } from '../screen/screenState';
import type { ProjectWorktreeSummary } from '../tabs/useWorktreeTabs';
import { ChatHeaderView } from './ChatHeaderView';
import { resolveSessionGitPresentation } from './sessionGitPresentation';

/** Single fields in place of the session record, since they stay the same through most of what happens in a session. */
interface Props extends Pick<ScreenState, 'title' | 'isConnected'> {
    isLoading: boolean;
    sessionId: string | undefined;
    metadata: Metadata | null | undefined;
    /**
     * The session whose working copy the header describes. For a chat without a session, the one beside which it was
     * opened.
     */
    placeId: string | undefined;
    placeMetadata: Metadata | null | undefined;
    /** If there are tabs below the header, it names their workspace. */
    worktree: ProjectWorktreeSummary | null;
    backdropVisible: boolean;
}

/** The name of a session and the state of its working copy. Name and picture lead to its details. */
export function SessionHeader(props: Props) {
    const { title, isConnected, isLoading, sessionId, metadata = null, placeId, placeMetadata = null } = props;
    const { worktree, backdropVisible } = props;
    const router = useRouter();
    const isTablet = useIsTablet();
    const gitStatus = useSessionGitStatus(placeId ?? '');
    const git = placeId !== undefined && !isLoading ? resolveSessionGitPresentation(placeMetadata, gitStatus) : null;
    const openDetails = sessionId ? () => router.navigate(`${getSessionRoute(sessionId)}/info`) : undefined;
    return (
        <ChatHeaderView
            title={worktree ? (worktree.workspaceName ?? git?.subtitle ?? worktree.projectName) : title}
            subtitle={worktree ? t('sessionsFilter.worktreeTabs', { count: worktree.tabCount }) : git?.subtitle}
            gitChanges={git?.changes}
            backdropVisible={backdropVisible}
            rightSlot={
                sessionId && !isTablet ? (
                    <AvatarButton id={sessionId} {...{ metadata, isConnected }} onPress={openDetails} />
                ) : undefined
            }
            onTitlePress={title ? openDetails : undefined}
            // While the sidebar is shown, that is the way back.
            onBackPress={useIsSidebarShown() ? undefined : () => leaveScreen(router)}
        />
    );
}

interface AvatarButtonProps extends Pick<Session, 'id' | 'metadata'> {
    isConnected: boolean;
    onPress: (() => void) | undefined;
}

function AvatarButton({ id, metadata, isConnected, onPress }: AvatarButtonProps) {
    const picture = useSessionAvatar(id);
    return (
        <Pressable role="button" aria-label={t('profile.details')} hitSlop={10} style={styles.avatar} onPress={onPress}>
            <Avatar
                id={getSessionAvatarId({ id, metadata })}
                size={28}
                bot={!!metadata?.bot}
                monochrome={!isConnected}
                flavor={metadata?.flavor}
                clientId={metadata?.client?.id}
                badgeLocation="sessionHeader"
                imageUrl={picture?.uri}
                thumbhash={picture?.thumbhash}
            />
        </Pressable>
    );
}

const styles = StyleSheet.create({ avatar: touchMargin(10) });
