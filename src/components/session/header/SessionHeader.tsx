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
import type { ScreenState } from '../screen/screenState';
import type { ProjectWorktreeSummary } from '../tabs/useWorktreeTabs';
import { ChatHeaderView } from './ChatHeaderView';
import { resolveSessionGitPresentation } from './sessionGitPresentation';

interface Props {
    screen: ScreenState;
    session: Session | null;
    /** Whose working copy it tells of: for a chat without a session, the one beside which it was opened. */
    placeSession: Session | null;
    /** Where tabs hang below it, it names their workspace. */
    worktree: ProjectWorktreeSummary | null;
    backdropVisible: boolean;
}

/** The name of a session and the state of its working copy. Name and picture lead to its details. */
export function SessionHeader({ screen, session, placeSession, worktree, backdropVisible }: Props) {
    const router = useRouter();
    const isTablet = useIsTablet();
    const gitStatus = useSessionGitStatus(placeSession?.id ?? '');
    const git =
        placeSession && screen.kind !== 'loading'
            ? resolveSessionGitPresentation(placeSession.metadata, gitStatus)
            : null;
    const openDetails = session ? () => router.navigate(`${getSessionRoute(session.id)}/info`) : undefined;
    return (
        <ChatHeaderView
            title={worktree ? (worktree.workspaceName ?? git?.subtitle ?? worktree.projectName) : screen.title}
            subtitle={worktree ? t('sessionsFilter.worktreeTabs', { count: worktree.tabCount }) : git?.subtitle}
            gitChanges={git?.changes}
            backdropVisible={backdropVisible}
            rightSlot={
                session && !isTablet ? (
                    <AvatarButton session={session} isConnected={screen.isConnected} onPress={openDetails} />
                ) : undefined
            }
            onTitlePress={screen.title ? openDetails : undefined}
            // The sidebar has a way back of its own.
            onBackPress={useIsSidebarShown() ? undefined : () => leaveScreen(router)}
        />
    );
}

function AvatarButton(props: { session: Session; isConnected: boolean; onPress: (() => void) | undefined }) {
    const { session, isConnected, onPress } = props;
    const picture = useSessionAvatar(session.id);
    return (
        <Pressable role="button" aria-label={t('profile.details')} hitSlop={10} style={styles.avatar} onPress={onPress}>
            <Avatar
                id={getSessionAvatarId(session)}
                size={28}
                bot={!!session.metadata?.bot}
                monochrome={!isConnected}
                flavor={session.metadata?.flavor}
                clientId={session.metadata?.client?.id}
                badgeLocation="sessionHeader"
                imageUrl={picture?.uri}
                thumbhash={picture?.thumbhash}
            />
        </Pressable>
    );
}

const styles = StyleSheet.create({ avatar: touchMargin(10) });
