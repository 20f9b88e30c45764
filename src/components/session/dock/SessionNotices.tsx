import type { ReactNode } from 'react';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { AnimatedFade } from '@/components/kit/motion/AnimatedFade';
import { useSessionQuickActions } from '@/components/sessionActions/useSessionQuickActions';
import { useVoiceResultPlayer } from '@/components/voice/useVoiceResultPlayer';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import type { Session } from '@/sync/records';
import { resolveVisibleAgentGoalStatus, resolveVisibleTaskStatus } from '@/sync/sessions/agentProgress';
import { getResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import { resolveSessionState, waitsForUser } from '@/sync/sessions/sessionState';
import { KezActivityBar } from '../bars/KezActivityBar';
import { SessionGoal } from '../bars/SessionGoal';
import { TaskStatusBar } from '../bars/TaskStatusBar';
import { VoiceResultCard } from '../bars/VoiceResultCard';
import { AgentQuestionBanner } from '../questions/AgentQuestionBanner';
import { CenteredInputWidth } from './CenteredInputWidth';
import { InactiveArchivedHint } from './InactiveArchivedHint';

/**
 * With less height than this above the keyboard, there is no room for a request with its answers together with the bars
 * of goal and task.
 */
const LOW = 760;
/**
 * A window as low as this is that of a phone on its side, or half of a split screen. The rows leave most of it to the
 * transcript, whether the keyboard is open or not.
 */
const LOWEST = 480;

interface Props {
    session: Session | null;
    /** The session's screen is in front and has its first messages. */
    isReady: boolean;
    /** False while the user reads further up. The rows keep their place, so that the transcript does not move. */
    visible: boolean;
}

/** The rows above the composer that tell how the session stands, from top to bottom. */
export function SessionNotices({ session, isReady, visible }: Props) {
    const resultVoice = session?.agentState?.resultVoice ?? null;
    const player = useVoiceResultPlayer({ resultVoice, sessionReady: isReady && session !== null });
    const { height } = useLayoutDimensions();
    const isLow = height - useKeyboardInset() < LOW;
    const isLowest = height < LOWEST;
    if (!session) return null;
    const isInactive = session.presence !== 'online' && !session.expectedSince && !isKezMetadata(session.metadata);
    // What the agent asks, and the answers to it, need the room more than its progress does.
    const isAsking = waitsForUser(resolveSessionState({ ...session, isOnline: true }));
    const givesWay = isLowest || (isLow && isAsking);
    const goal = givesWay ? null : resolveVisibleAgentGoalStatus(session);
    const taskStatus = givesWay ? null : resolveVisibleTaskStatus(session);
    // Two rows would leave nothing of the request, or of the transcript. What plays can always be paused.
    const isSilent = isLowest && (isAsking || isInactive) && player.playback !== 'playing';
    const row = (notice: ReactNode) => (notice ? <NoticeRow visible={visible}>{notice}</NoticeRow> : null);
    return (
        <>
            {row(isInactive && <InactiveNotice session={session} isOneRow={isLowest} />)}
            {row(goal && <SessionGoal sessionId={session.id} goal={goal} />)}
            {row(taskStatus && <TaskStatusBar taskStatus={taskStatus} />)}
            {row(
                resultVoice && !isSilent && (
                    <VoiceResultCard
                        resultVoice={resultVoice}
                        playback={player.playback}
                        isLow={isLowest}
                        onPlay={player.play}
                        onPause={player.pause}
                    />
                ),
            )}
            {row(<AgentQuestionBanner sessionId={session.id} />)}
            <AnimatedFade visible={visible}>
                <KezActivityBar metadata={session.metadata} />
            </AnimatedFade>
        </>
    );
}

function NoticeRow({ visible, children }: { visible: boolean; children: ReactNode }) {
    return (
        <AnimatedFade visible={visible}>
            <CenteredInputWidth>{children}</CenteredInputWidth>
        </AnimatedFade>
    );
}

function InactiveNotice({ session, isOneRow }: { session: Session; isOneRow: boolean }) {
    const { canResume, resumeSession, resumingSession } = useSessionQuickActions(session);
    return (
        <InactiveArchivedHint
            isOneRow={isOneRow}
            resumeCommandBlock={getResumeCommandBlock(session)}
            canResume={canResume}
            resuming={resumingSession}
            onResume={resumeSession}
        />
    );
}
