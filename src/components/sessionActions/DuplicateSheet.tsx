/*
 * Shows a dialog with the turns of a session, and copies the session up to the chosen one. The
 * store gives the source, `useRewindPoints` loads its turns and holds the choice, and `PointList`
 * draws them. Confirming cuts the source after the chosen turn, waits for the copy and then closes
 * the sheet and opens the copy. Both loading and copying take time, so each checks on its return
 * whether its result is still wanted.
 */
import { useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { hasLargeLetters } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { navigateToSession, replaceToSession } from '@/hooks/navigation/useNavigateToSession';
import { copySession } from '@/hooks/session/forkSession';
import { useJorviAction } from '@/hooks/useJorviAction';
import { DIALOG_TITLE_ID } from '@/modal/dialogTitle';
import type { SessionForkSource } from '@/sync/ops/conversations';
import { cutAfter, listRewindPoints, type RewindPointList } from '@/sync/ops/rewindPoints';
import { getSessionForkSource } from '@/sync/ops/sessionForkSource';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';
import { getDuplicateSheetFrame } from './duplicateSheetLook';
import { PointList } from './PointList';

interface Props {
    sessionId: string;
    onClose: () => void;
}

/** Lets the user choose a turn of the session, and goes on from there in a copy. */
export function DuplicateSheet({ sessionId, onClose }: Props) {
    const router = useRouter();
    const frame = getDuplicateSheetFrame(useLayoutDimensions());
    // Null once the session is gone from the store. The sheet then stays open, but its confirm
    // button is disabled.
    const source = useStorage((state) => {
        const session = state.sessions[sessionId];
        return session ? getSessionForkSource(session) : null;
    });
    const { list, selectedId, select } = useRewindPoints(source);
    const isOpen = useIsOpen();

    // `isCopying` disables the confirm button and changes its title while the copy is made. Cancel
    // stays usable all the while.
    const [isCopying, duplicate] = useJorviAction(async () => {
        if (!source || selectedId === null) return;
        // Closing the sheet does not stop this call. The copy is still made, and only the
        // navigation to it is left out.
        const copyId = await copySession(source, cutAfter(source, selectedId));
        // If the sheet was closed meanwhile, the user may be writing somewhere else.
        if (!isOpen()) return;
        // Comes after the `isOpen` check, since closing unmounts the sheet and would make that
        // check fail.
        onClose();
        // The home stays below the new session, since Back has to lead there.
        if (router.canGoBack()) replaceToSession(router, copyId);
        else navigateToSession(router, copyId);
    });

    // Large letters change two things: the subtitle moves from the fixed header to the end of the
    // scrolling list, and the buttons may wrap onto lines of their own.
    const isLarge = hasLargeLetters();
    const button = isLarge ? styles.wholeButton : styles.button;
    return (
        <MobileGlassSurface
            role="dialog"
            aria-label={t('session.duplicateSheetTitle')}
            nativeEffect
            style={[styles.sheet, frame]}
        >
            <View style={styles.header}>
                <Text id={DIALOG_TITLE_ID} role="heading" style={styles.title}>
                    {t('session.duplicateSheetTitle')}
                </Text>
                {isLarge ? null : <Text style={styles.subtitle}>{t('session.duplicateSheetSubtitle')}</Text>}
            </View>
            <PointList
                list={list}
                selectedId={selectedId}
                onSelect={select}
                note={
                    // In large letters it would leave the turns no room, so there they come first.
                    isLarge ? (
                        <Text style={[styles.subtitle, styles.note]}>{t('session.duplicateSheetSubtitle')}</Text>
                    ) : undefined
                }
            />
            <View style={styles.buttons}>
                <RoundButton
                    title={t('common.cancel')}
                    size="normal"
                    display="inverted"
                    style={button}
                    onPress={onClose}
                />
                <RoundButton
                    title={isCopying ? t('common.loading') : t('session.duplicateSheetConfirm')}
                    size="normal"
                    disabled={isCopying || selectedId === null || !source}
                    style={button}
                    onPress={duplicate}
                />
            </View>
        </MobileGlassSurface>
    );
}

/** The last list stays until a new one has arrived. */
function useRewindPoints(source: SessionForkSource | null) {
    // Null only until the first answer, for which `PointList` shows a spinner. A failed load is a
    // list too, with its `error` set.
    const [list, setList] = useState<RewindPointList | null>(null);
    const [selectedId, select] = useState<string | null>(null);
    useEffect(() => {
        // Each run of the effect has its own flag. If the source changes while turns are loading,
        // the cleanup clears the flag of the old run, and its late answer cannot overwrite the
        // newer list.
        let isAwaited = true;
        void listRewindPoints(source).then((next) => {
            if (!isAwaited) return;
            setList(next);
            // Works on the choice at the time of the answer, which the user may have changed
            // during loading. A chosen turn survives if the new list still has it. Otherwise the
            // choice becomes null and confirming is disabled, so no copy is cut at a turn that is
            // not listed.
            select((id) => (next.points.some((point) => point.id === id) ? id : null));
        });
        return () => {
            isAwaited = false;
        };
    }, [source]);
    return { list, selectedId, select };
}

/**
 * Returns a function and not a boolean: the copying action goes on after an await with the values
 * of an old render, and only a ref read at that moment tells it the present state.
 */
function useIsOpen(): () => boolean {
    const isOpen = useRef(false);
    useEffect(() => {
        // Set in the effect and not just as the initial value, since React's Strict Mode runs the
        // cleanup and then the effect again in development. The ref would otherwise stay false.
        isOpen.current = true;
        return () => {
            isOpen.current = false;
        };
    }, []);
    return () => isOpen.current;
}

/**
 * `flexShrink` on the sheet works together with the one on the list in `PointList`: where height
 * is short, the turns scroll in less room and the buttons stay visible. `overflow` clips the
 * content at the round corners.
 */
const styles = StyleSheet.create((theme) => ({
    sheet: {
        flexShrink: 1,
        overflow: 'hidden',
        borderRadius: 16,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.border,
        backgroundColor: theme.colors.glass.backgroundStrong,
    },
    header: { gap: 4, paddingTop: 20, paddingBottom: 12, paddingHorizontal: 20 },
    title: { ...Typography.default('semiBold'), fontSize: 18, lineHeight: 24, color: theme.colors.text },
    subtitle: { fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    note: { padding: 12 },
    buttons: {
        flexDirection: 'row',
        flexWrap: 'wrap',
        gap: 8,
        padding: 12,
        borderTopWidth: StyleSheet.hairlineWidth,
        borderTopColor: theme.colors.divider,
    },
    button: { flex: 1 },
    // Takes a line of its own before its word would break.
    wholeButton: { flexGrow: 1 },
}));
