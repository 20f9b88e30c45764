/*
 * Lists the sessions by day and opens one on a press. The component takes the sessions from the
 * store, has groupSessionsByDate sort them into a flat run of headers and sessions, and folds that
 * run into one group per header for GroupedList. Each row then fetches its own picture and its own
 * way to open the session.
 */
import { memo } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { GroupedList } from '@/components/kit/list/GroupedList';
import { PageNotice } from '@/components/kit/PageNotice';
import { StartCutText } from '@/components/kit/StartCutText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useNavigateToSession } from '@/hooks/navigation/useNavigateToSession';
import type { Session } from '@/sync/records';
import { getSessionName, getSessionSubtitle } from '@/sync/sessions/sessionName';
import { getSessionAvatarId } from '@/sync/sessions/sessionPicture';
import { useAllSessions, useIsDataReady, useSessionAvatar } from '@/sync/storage/hooks/sessionHooks';
import { t } from '@/text/t';
import { groupSessionsByDate } from './groupSessionsByDate';

/** Every session of the account, a card for each day. */
export function SessionHistoryList() {
    const isReady = useIsDataReady();
    // Grouped anew on each render, so the day titles follow the clock only when something causes a
    // render.
    const items = groupSessionsByDate(useAllSessions());
    const days: { title: string; entries: Session[] }[] = [];
    for (const item of items) {
        // A header opens a group, and the sessions after it go into the last group opened: header,
        // a, b, header, c becomes groups of 2 and 1. This relies on a header coming before the
        // first session.
        if (item.type === 'date-header') days.push({ title: item.date, entries: [] });
        else days.at(-1)?.entries.push(item.session);
    }
    // An empty list means "no sessions" only once the data is ready. Until then it shows as busy.
    // Sessions that are already there are drawn without waiting.
    if (days.length === 0) return isReady ? <PageNotice text={t('sessionHistory.empty')} /> : <PageNotice isBusy />;
    return <GroupedList groups={days} titleStyle={styles.day} keyOf={({ id }) => id} renderRow={drawRow} />;
}

/**
 * Stands outside the component, so the list gets the same function on each render.
 */
const drawRow = (session: Session, showDivider: boolean) => <HistoryRow session={session} showDivider={showDivider} />;

/**
 * With memo, a row is drawn again for a new session object or another divider, or when its own
 * hooks report a change. A session changed in place would not show.
 */
const HistoryRow = memo(({ session, showDivider }: { session: Session; showDivider: boolean }) => {
    const open = useNavigateToSession();
    // There may be no picture. Then the avatar gets undefined for both the address and the
    // thumbhash, and has the id to go by.
    const picture = useSessionAvatar(session.id);
    return (
        <Pressable
            role="button"
            style={({ pressed }) => [styles.row, showDivider && styles.divider, pressed && styles.pressed]}
            onPress={() => open(session.id)}
        >
            <Avatar
                id={getSessionAvatarId(session)}
                size={48}
                bot={!!session.metadata?.bot}
                imageUrl={picture?.uri}
                thumbhash={picture?.thumbhash}
            />
            <View style={styles.words}>
                <Text numberOfLines={1} style={styles.name}>
                    {getSessionName(session)}
                </Text>
                <StartCutText style={styles.place}>{getSessionSubtitle(session)}</StartCutText>
            </View>
        </Pressable>
    );
});

/**
 * textTransform 'none' leaves the day title in the case it was written in.
 */
const styles = StyleSheet.create((theme) => ({
    day: { ...Typography.default('semiBold'), textTransform: 'none' },
    row: { flexDirection: 'row', alignItems: 'center', gap: 16, paddingHorizontal: 16, paddingVertical: 12 },
    divider: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: theme.colors.divider },
    pressed: { opacity: 0.72 },
    words: { flex: 1, gap: 2 },
    name: { ...Typography.default('semiBold'), fontSize: 15, color: theme.colors.text },
    place: { fontSize: 13, color: theme.colors.textSecondary },
}));
