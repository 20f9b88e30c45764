import { useUnistyles } from 'react-native-unistyles';
import type { SessionState } from '@/sync/sessions/sessionState';
import { SpokenDot } from '../rows/rowParts';
import type { DotTone } from '../rows/sessionPresentation';

/** A dot that says that something on this computer waits for the user, or is new. */
export function Attention({ state, tone }: { state: SessionState; tone: DotTone }) {
    const { textDestructive, accent } = useUnistyles().theme.colors;
    return <SpokenDot size={8} state={state} color={tone === 'blocked' ? textDestructive : accent} />;
}
