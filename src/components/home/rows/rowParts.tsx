import { type ComponentProps, useMemo } from 'react';
import { type StyleProp, type TextStyle, View, type ViewProps, type ViewStyle } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { ShimmerText } from '@/components/kit/motion/ShimmerText';
import { Spinner } from '@/components/kit/Spinner';
import { StatusDot } from '@/components/kit/StatusDot';
import { Text } from '@/components/kit/Text';
import { GitLineChanges } from '@/components/session/GitLineChanges';
import { type LinesOfRow, rowLineChanges } from '@/components/session/lineChanges';
import { useIsSessionStarting } from '@/components/sessionActions/sessionTasks';
import { describeAttention } from '@/sync/sessions/attention';
import type { SessionState } from '@/sync/sessions/sessionState';
import { useSessionGitStatus } from '@/sync/storage/hooks/workingCopyHooks';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { useReturnedAt } from './returnedAt';
import { type DotTone, resolveFlatSessionDotColor } from './sessionPresentation';
import { formatSessionListTimestamp } from './sessionTimestamp';

interface RowNameProps {
    name: string;
    style: StyleProp<TextStyle>;
    /** An agent works on what the row names. */
    working: boolean;
}

/**
 * A name that takes up the width that is left in its row. Only a name with an agent at work reads the theme, since that
 * costs more than everything else here.
 */
export function RowName({ name, style, working }: RowNameProps) {
    return working ? (
        <NameAtWork name={name} style={style} />
    ) : (
        <Text numberOfLines={1} style={[styles.name, style]}>
            {name}
        </Text>
    );
}

function NameAtWork({ name, style }: Omit<RowNameProps, 'working'>) {
    const { text, textSecondary } = useUnistyles().theme.colors;
    return (
        <View style={styles.name}>
            <ShimmerText text={name} style={style} baseColor={textSecondary} highlightColor={text} />
        </View>
    );
}

/** A dot that shows if an agent waits for the user, or has something new to read. */
export function AttentionDot({ blocked, unread }: { blocked: SessionState | null; unread: boolean }) {
    if (!blocked && !unread) return null;
    return (
        <Spoken state={blocked}>
            <ToneDot size={7} tone={blocked ? 'blocked' : 'ready'} isPulsing={blocked !== null} />
        </Spoken>
    );
}

interface ToneDotProps {
    size: number;
    tone: DotTone;
    isPulsing?: boolean;
    style?: StyleProp<ViewStyle>;
}

export function ToneDot({ tone, ...dot }: ToneDotProps) {
    return <StatusDot {...dot} color={resolveFlatSessionDotColor(tone, useUnistyles().theme)} />;
}

/** Tells a screen reader what a dot means. */
export function Spoken({ state, ...view }: { state: SessionState | null } & Pick<ViewProps, 'style' | 'children'>) {
    // With `collapsable`, the phone would leave out a view that only has layout styles, together with its label. With
    // `accessible`, a screen reader would read the dot apart from its row.
    return <View collapsable={false} role="img" aria-label={describeAttention(state)} {...view} />;
}

export function SpokenDot({ state, ...dot }: { state: SessionState } & ComponentProps<typeof StatusDot>) {
    return (
        <Spoken state={state}>
            <StatusDot {...dot} />
        </Spoken>
    );
}

interface RowTimeProps {
    session: Pick<SessionRowData, 'id' | 'lastActivityAt'>;
    style?: StyleProp<TextStyle>;
}

/**
 * When the session was last active, as of the last return to the list. While its agent is being started, a spinner
 * shows in place of the time.
 */
export function RowTime({ session: { id, lastActivityAt }, style }: RowTimeProps) {
    const now = useReturnedAt();
    const text = useMemo(() => formatSessionListTimestamp(lastActivityAt, now), [lastActivityAt, now]);
    if (useIsSessionStarting(id)) return <Spinner />;
    return (
        <Text numberOfLines={1} style={[styles.time, style]}>
            {text}
        </Text>
    );
}

export function RowGitChanges({ session }: { session: LinesOfRow & Pick<SessionRowData, 'id'> }) {
    return <GitLineChanges changes={rowLineChanges(session, useSessionGitStatus(session.id))} />;
}

const styles = StyleSheet.create((theme) => ({
    name: { flex: 1, minWidth: 0 },
    time: { fontSize: 13, fontVariant: ['tabular-nums'], color: theme.colors.textSecondary },
}));
