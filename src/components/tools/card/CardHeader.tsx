import { type Href, router } from 'expo-router';
import { useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { Typography } from '@/constants/Typography';
import { useIsCallRunning } from '@/sync/storage/hooks/sessionHooks';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { oneLine } from '../words/oneLine';
import { AskedCommand } from './AskedCommand';
import { CallLine } from './CallLine';
import type { CardLook, CardMark } from './cardLook';
import { ElapsedView } from './ElapsedView';
import { CARD_INSET } from './ToolSectionView';

interface Props {
    tool: ToolCall;
    look: CardLook;
    sessionId?: string;
    /** Where a tap leads, if anywhere. */
    route?: string;
}

/** The strip at the top of a card, or the whole of a compact row. */
export function CardHeader({ tool, look, sessionId, route }: Props) {
    const isRunning = useIsCallRunning(tool, sessionId);
    const isAsked = look.kind === 'row' && look.isAsked === true;
    const frame = [styles.header, look.kind === 'card' && styles.strip];
    const [isPressed, setPressed] = useState(false);
    const [askedWords, setAskedWords] = useState<string>();
    const name = (
        <>
            <Icon {...look.icon} size={18} style={[styles.icon, look.isIconMuted && styles.muted]} />
            <View style={styles.words}>
                <CardWords tool={tool} look={look} onAskedShown={setAskedWords} />
            </View>
        </>
    );
    const state = (
        <>
            {isRunning ? <ElapsedView from={tool.createdAt} /> : null}
            <Mark mark={look.mark === 'running' && !isRunning ? 'none' : look.mark} />
        </>
    );
    if (!route)
        return (
            <View style={frame}>
                {name}
                {state}
            </View>
        );
    const touch = {
        onPressIn: () => setPressed(true),
        onPressOut: () => setPressed(false),
        onPress: () => router.navigate(route as Href),
    };
    // The whole strip can be tapped, but for a screen reader only the inner part is the button. With the elapsed
    // seconds inside the button, the reader would start over every second.
    return (
        <Pressable {...touch} accessible={false} tabIndex={-1} style={[frame, isPressed && styles.pressed]}>
            <Pressable
                {...touch}
                role="button"
                aria-label={isAsked ? askedWords : spokenName(look)}
                // A command that waits for permission is not running yet.
                aria-busy={isRunning && !isAsked}
                style={[styles.button, look.kind === 'card' && styles.buttonInStrip]}
            >
                {name}
            </Pressable>
            {state}
        </Pressable>
    );
}

function spokenName(look: CardLook): string {
    const words = look.kind === 'row' ? [look.label] : [look.title, look.subtitle];
    const failure = look.mark === 'failed' ? t('tools.fullView.error') : undefined;
    return [...words, failure].flatMap((word) => (word ? oneLine(word) : [])).join(', ');
}

interface WordsProps extends Pick<Props, 'tool' | 'look'> {
    /** Called with the words that are shown of a command that waits for permission. */
    onAskedShown?: (words: string) => void;
}

/** What the call is, in the words of its card's header. */
export function CardWords({ tool, look, onAskedShown }: WordsProps) {
    if (look.kind === 'row' && look.isAsked) {
        return <AskedCommand command={look.label} folder={look.folder} notes={look.notes} onShown={onAskedShown} />;
    }
    if (look.kind === 'row') return <CallLine text={look.label} tool={tool} style={styles.label} />;
    return (
        <>
            {/* Speech input finds a button by its text, in which title and subtitle would else run into one word. */}
            <CallLine text={look.title} tool={tool} style={styles.title} end={look.subtitle ? ' ' : ''} />
            {look.subtitle ? <CallLine text={look.subtitle} tool={tool} style={styles.subtitle} /> : null}
        </>
    );
}

function Mark({ mark }: { mark: CardMark }) {
    switch (mark) {
        case 'none':
            return null;
        case 'running':
            return <RunningMark />;
        case 'refused':
            return <Icon name="remove-circle-outline" size={20} style={styles.muted} />;
        case 'failed':
            return <Icon name="alert-circle-outline" size={20} style={styles.warning} />;
    }
}

const smaller = { transform: [{ scale: 0.8 }] };

function RunningMark() {
    return <Spinner label={null} color={useUnistyles().theme.colors.text} style={smaller} />;
}

const styles = StyleSheet.create((theme) => ({
    header: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: CARD_INSET - 4 },
    strip: { paddingVertical: 8, paddingHorizontal: CARD_INSET, backgroundColor: theme.colors.surfaceHighest },
    button: { flex: 1, minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
    buttonInStrip: { marginVertical: -8, paddingVertical: 8 },
    pressed: { opacity: 0.8 },
    icon: { width: 20, textAlign: 'center' },
    muted: { color: theme.colors.textSecondary },
    warning: { color: theme.colors.warning },
    words: { flex: 1, minWidth: 0 },
    label: { fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    title: { ...Typography.default('semiBold'), fontSize: 14, lineHeight: 20, color: theme.colors.text },
    subtitle: { fontSize: 13, lineHeight: 18, color: theme.colors.textSecondary },
}));
