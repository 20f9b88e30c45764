import { StyleSheet } from 'react-native-unistyles';

const MIDDLE_OF_AVATAR = 30;

/** The line that connects worktrees to the avatar of their project. Each row draws its own part. */
export const treeStyles = StyleSheet.create((theme) => ({
    /** From below the avatar to the end of the project's row. */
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
    /** In the last worktree's row, the vertical line ends at the bend. */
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
