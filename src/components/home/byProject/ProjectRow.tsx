/*
 * Draws a project's row on the home and, if a workspace origin is found, a "+" button over its
 * right end. The main folder's session supplies the press handlers and git changes, while the
 * avatar may come from a worktree's session. The button and the long-press menu share one
 * function, which drafts a workspace from the origin and then opens the new session form. The memo
 * compares with sameEntry, so a new entry object redraws the row only if one of the compared
 * fields differs.
 */
import { useRouter } from 'expo-router';
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { Icon } from '@/components/kit/Icon';
import { Typography } from '@/constants/Typography';
import { useSessionPressHandlers } from '@/hooks/navigation/useNavigateToSession';
import { Modal } from '@/modal/Modal';
import { rowAtWork } from '@/platform/screen/rowAtWork';
import { draftNewWorkspace } from '@/sync/newSession/places/draftPlaces';
import { workspaceOrigin } from '@/sync/storage/sessionList/projectWorktrees';
import { t } from '@/text/t';
import { openNewSessionForm } from '../homeDock';
import { AttentionDot, RowGitChanges, RowName } from '../rows/rowParts';
import { type DrawnEntry, isFaded, sameEntry } from './projectRowLooks';
import { RowPressable } from './RowPressable';
import { treeStyles } from './treeStyles';

/** A project: a press opens what runs in its main folder, "+" begins a new worktree beside it. */
export const ProjectRow = memo(
    ({ project }: { project: DrawnEntry }) => {
        const { name, session, avatarSession } = project;
        const router = useRouter();
        // Hooks have to run on each render, so the handlers are requested even without a session.
        // The row then leaves them out below, because spreading null adds no props.
        const pressHandlers = useSessionPressHandlers(session?.id ?? '');
        // A project that runs only in worktrees has a null session, but its avatarSession comes
        // from the first worktree and then also decides the origin and the fading.
        const place = session ?? avatarSession;
        const origin = place && workspaceOrigin(place);
        const createWorkspace = () => {
            if (!origin) return;
            draftNewWorkspace(origin);
            openNewSessionForm(router);
        };
        // Attached only if there is an origin, so the menu does not offer an entry that would do
        // nothing.
        const showMenu = () =>
            Modal.alert(name, undefined, [
                { text: 'Create workspace', onPress: createWorkspace },
                { text: t('common.cancel'), style: 'cancel' },
            ]);
        // onLongPress stands after the press handlers, so it replaces a long press from them even
        // when it is undefined. The fading sits on the frame and thus covers "+" too.
        return (
            <View style={[styles.frame, isFaded(place, project) && styles.faded]}>
                <RowPressable
                    {...rowAtWork(project.working, t('taskStatus.state.running'))}
                    style={[styles.row, origin && styles.besideAdd]}
                    {...(session && pressHandlers)}
                    onLongPress={origin ? showMenu : undefined}
                >
                    <View style={styles.avatarLane}>
                        {avatarSession ? (
                            <Avatar
                                id={avatarSession.avatarId}
                                size={28}
                                imageUrl={avatarSession.projectAvatarUri}
                                thumbhash={avatarSession.projectAvatarThumbhash}
                            />
                        ) : null}
                    </View>
                    {project.worktreeCount > 0 ? <View style={treeStyles.stem} /> : null}
                    <RowName name={name} working={project.working} style={styles.name} />
                    <AttentionDot blocked={project.blocked} unread={project.unread} />
                    {session ? <RowGitChanges session={session} /> : null}
                </RowPressable>
                {origin ? (
                    <Pressable
                        role="button"
                        aria-label={`Create workspace in ${name}`}
                        hitSlop={4}
                        style={({ pressed }) => [styles.add, pressed && styles.pressed]}
                        onPress={createWorkspace}
                    >
                        <Icon name="add" size={20} style={styles.addIcon} />
                    </Pressable>
                ) : null}
            </View>
        );
    },
    (before, next) => sameEntry(before.project, next.project),
);

/**
 * The left padding of 16 plus half of the 28 wide avatar lane is 30, where treeStyles draws the
 * stem. On the right, the 56 of besideAdd is the button's offset of 8, its width of 40 and 8 of
 * space, which keeps the row's content from sliding under "+".
 */
const styles = StyleSheet.create((theme) => ({
    frame: { justifyContent: 'center' },
    faded: { opacity: 0.6 },
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        minHeight: 52,
        paddingLeft: 16,
        paddingRight: 8,
    },
    besideAdd: { paddingRight: 56 },
    name: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 22, color: theme.colors.text },
    avatarLane: { width: 28, height: 28 },
    // Placed over the row, not inside it: a screen reader does not find a button inside another one.
    add: { position: 'absolute', right: 8, width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
    addIcon: { color: theme.colors.textSecondary },
    pressed: { opacity: 0.5 },
}));
