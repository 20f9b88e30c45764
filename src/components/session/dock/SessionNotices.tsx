import type { ReactNode } from 'react';
import { AnimatedFade } from '@/components/kit/AnimatedFade';
import { useSessionQuickActions } from '@/components/sessionActions/useSessionQuickActions';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { getResumeCommandBlock } from '@/sync/sessions/resumeCommand';
import type { Session } from '@/wire/storageTypes';
import { CenteredInputWidth } from './CenteredInputWidth';
import { InactiveArchivedHint } from './InactiveArchivedHint';

interface Props {
    session: Session | null;
    /** Off while the user reads further up. The rows keep their place, so that the transcript does not move. */
    visible: boolean;
}

/** The rows above the composer that tell how the session stands, from top to bottom. */
export function SessionNotices({ session, visible }: Props) {
    if (!session) return null;
    const isInactive = session.presence !== 'online' && !isKezMetadata(session.metadata);
    return isInactive ? (
        <NoticeRow visible={visible}>
            <InactiveNotice session={session} />
        </NoticeRow>
    ) : null;
}

function NoticeRow({ visible, children }: { visible: boolean; children: ReactNode }) {
    return (
        <AnimatedFade visible={visible}>
            <CenteredInputWidth>{children}</CenteredInputWidth>
        </AnimatedFade>
    );
}

function InactiveNotice({ session }: { session: Session }) {
    const { canResume, resumeSession, resumingSession } = useSessionQuickActions(session);
    return (
        <InactiveArchivedHint
            resumeCommandBlock={getResumeCommandBlock(session)}
            canResume={canResume}
            resuming={resumingSession}
            onResume={resumeSession}
        />
    );
}
