import { useUnistyles } from 'react-native-unistyles';
import type { SessionState } from '@/sync/sessions/sessionState';
import { SpokenDot } from '../rows/rowParts';
import type { DotTone } from '../rows/sessionPresentation';

/** Something of a computer asks for the person. */
export function Attention({ state, tone }: { state: SessionState; tone: DotTone }) {
    const { textDestructive, accent } = useUnistyles().theme.colors;
    return <SpokenDot size={8} state={state} color={tone === 'blocked' ? textDestructive : accent} />;
}
