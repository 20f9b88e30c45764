/*
 * Shows a session's loaded view in a box that fills its parent, with embedded set; as long as
 * useShownSession gives no session, the box keeps its place and stays empty.
 */
import { View } from 'react-native';
import { SessionViewLoaded } from '@/components/session/screen/SessionViewLoaded';
import { useShownSession } from '@/components/session/screen/useShownSession';

const fill = { flex: 1 } as const;

/** The transcript and composer of a session inside another view. */
export function EmbeddedSession({ sessionId, active }: { sessionId: string; active: boolean }) {
    const session = useShownSession(sessionId);
    return (
        <View style={fill}>
            {session ? <SessionViewLoaded sessionId={sessionId} session={session} active={active} embedded /> : null}
        </View>
    );
}
