import { StyleSheet } from 'react-native-unistyles';

const MIDDLE_OF_AVATAR = 30;

/** The line that ties worktrees to the avatar of their project, drawn row by row. */
export const treeStyles = StyleSheet.create((theme) => ({
    /** From under the avatar to the end of the row. */
    stem: {
        position: 'absolute',
        top: 44,
        bottom: 0,
        left: MIDDLE_OF_AVATAR,
        width: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
    trunk: {
        position: 'absolute',
        top: 0,
        bottom: 0,
        left: MIDDLE_OF_AVATAR,
        width: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
    /** Ends the trunk at the elbow. */
    trunkEnd: { bottom: '50%' },
    elbow: {
        position: 'absolute',
        top: '50%',
        left: MIDDLE_OF_AVATAR,
        width: 16,
        height: StyleSheet.hairlineWidth,
        backgroundColor: theme.colors.divider,
    },
}));
