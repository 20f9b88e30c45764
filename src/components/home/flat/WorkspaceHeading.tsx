/*
 * Draws the heading above the sessions of one working copy, with its branch, its changed lines and
 * a button for another session. One session stands for the whole group: it supplies the picture,
 * the key to the git status and the place that a new session copies. The button writes that place
 * into the draft and then opens the form.
 */
import { useRouter } from 'expo-router';
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { GitLineChanges } from '@/components/session/GitLineChanges';
import { workspaceLineChanges } from '@/components/session/lineChanges';
import { Typography } from '@/constants/Typography';
import { draftSamePlace } from '@/sync/newSession/places/draftPlaces';
import { useSessionGitStatus } from '@/sync/storage/hooks/workingCopyHooks';
import { t } from '@/text/t';
import { openNewSessionForm } from '../homeDock';
import type { WorkspaceHead } from './sessionsListItems';

/** Above the sessions of one working copy: what it is, what has changed in it, and a way to start another one there. */
export const WorkspaceHeading = memo(
    ({ projectName, workspace }: { projectName: string; workspace: WorkspaceHead }) => {
        const { id, name, session } = workspace;
        const router = useRouter();
        // The status may be missing, and the label under the project allows for that. It shows the
        // name, else the id, else the current branch, else "main". A copy with neither name nor id
        // on branch "dev" shows "dev", and "main" while there is no status.
        const git = useSessionGitStatus(session.id);
        return (
            <View style={styles.row}>
                <Avatar
                    id={session.avatarId}
                    size={30}
                    imageUrl={session.projectAvatarUri}
                    thumbhash={session.projectAvatarThumbhash}
                />
                <View style={styles.texts}>
                    <Text numberOfLines={1} style={styles.project}>
                        {projectName}
                    </Text>
                    <View style={styles.branchLine}>
                        <Text numberOfLines={1} style={styles.branch}>
                            {name || id || git?.branch || 'main'}
                        </Text>
                        <GitLineChanges changes={workspaceLineChanges(session, git)} />
                    </View>
                </View>
                <Pressable
                    role="button"
                    aria-label={t('sidebar.newSession')}
                    hitSlop={6}
                    style={({ pressed }) => [styles.add, pressed && styles.pressed]}
                    onPress={() => {
                        // The draft has to be filled before the form opens, so that the form
                        // starts out with this place.
                        draftSamePlace(session);
                        openNewSessionForm(router);
                    }}
                >
                    <Icon name="add" size={20} />
                </Pressable>
            </View>
        );
    },
);

/**
 * `minWidth: 0` on the texts and `flexShrink` on the branch let long names be cut off instead of
 * pushing the button out of the row. The button measures 32, and its `hitSlop` of 6 on each side
 * makes 44 to touch.
 */
const styles = StyleSheet.create((theme) => ({
    row: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 10,
        paddingTop: 16,
        paddingBottom: 8,
        paddingHorizontal: 16,
    },
    texts: { flex: 1, minWidth: 0 },
    project: { ...Typography.default('semiBold'), fontSize: 15, lineHeight: 20, color: theme.colors.text },
    branchLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    branch: { flexShrink: 1, fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
    add: {
        width: 32,
        height: 32,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 16,
        backgroundColor: theme.colors.surface,
    },
    pressed: { opacity: 0.5 },
}));
