/*
 * Shows the details page of one session, found by its id. The outer component sets the screen's
 * title and decides between the content and a notice, inside a wrapper that is given the same id.
 * The inner one gets a session that is sure to exist and puts the groups in order, choosing those
 * that apply to it.
 */
import { Stack, useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { ItemList } from '@/components/kit/list/ItemList';
import { PageNotice } from '@/components/kit/PageNotice';
import { useSessionAbsence } from '@/hooks/session/useSessionAbsence';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import type { Session } from '@/sync/records';
import { getSessionName } from '@/sync/sessions/sessionName';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { useIsDataReady, useSession } from '@/sync/storage/hooks/sessionHooks';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { isVersionSupported } from '@/utils/versionUtils';
import { absenceWords } from '../placeholders/absenceWords';
import { WithSession } from '../placeholders/WithSession';
import { IdentityGroup, OutdatedGroup } from './IdentityGroups';
import { QuickActionsGroup } from './QuickActionsGroup';
import { ActivityGroup, AgentStateGroup, MetadataGroup } from './StateGroups';

/** All that the phone knows of a session, and all that can be done with it. */
export function SessionInfo({ id }: { id: string }) {
    const session = useSession(id);
    const isReady = useIsDataReady();
    const isLineDown = useIsLineDown();
    const absence = useSessionAbsence(id);
    // The title is the session's name, else the words for its absence, else empty while neither is
    // known. It is set outside the wrapper, so it does not depend on what the wrapper shows. A
    // session alone is not enough for the content: the data must be ready as well.
    return (
        <>
            <Stack.Screen
                options={{
                    headerTitle: session ? getSessionName(session) : absence ? absenceWords(absence).title : '',
                    headerTitleAlign: 'center',
                }}
            />
            <WithSession id={id}>
                {isReady && session ? (
                    <SessionInfoContent session={session} />
                ) : (
                    <PageNotice icon="hourglass-outline" text={t(isLineDown ? 'status.lineDown' : 'common.loading')} />
                )}
            </WithSession>
        </>
    );
}

/**
 * A component of its own, so that the focus effect runs only once there is a session to show. The
 * effect's callback is memoised by id: a new function at each render would end the review and open
 * it again each time.
 */
function SessionInfoContent({ session }: { session: Session }) {
    const { id, metadata, agentState } = session;
    // An open review keeps the changes counted. This page needs them even if it was opened from the home, without the
    // session's screen.
    useFocusEffect(useCallback(() => sync.openReview(id), [id]));
    // A session that reports no version is not called outdated. The flag also goes to the metadata
    // group, so the notice and that group agree.
    const isOutdated = !!metadata?.version && !isVersionSupported(metadata.version);
    // The agent's state is left out for Kez sessions, even where there is one.
    return (
        <ItemList>
            <QuickActionsGroup session={session} />
            {isOutdated ? <OutdatedGroup /> : null}
            <IdentityGroup session={session} />
            {metadata ? <MetadataGroup {...{ session, metadata, isOutdated }} /> : null}
            {agentState && !isKezMetadata(metadata) ? <AgentStateGroup agentState={agentState} /> : null}
            <ActivityGroup session={session} />
        </ItemList>
    );
}
