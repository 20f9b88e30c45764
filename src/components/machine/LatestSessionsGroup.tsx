/*
 * Lists sessions of one machine, with rows that open them. The list is derived from the session
 * store on each rendering, and latestSessionsOf alone decides which sessions appear and in what
 * order.
 */
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useNavigateToSession } from '@/hooks/navigation/useNavigateToSession';
import { getSessionName, getSessionSubtitle } from '@/sync/sessions/sessionName';
import { useSessions } from '@/sync/storage/hooks/sessionHooks';
import { latestSessionsOf } from '@/sync/storage/sessionList/latestSessions';
import { t } from '@/text/t';

export function LatestSessionsGroup({ machineId }: { machineId: string }) {
    const navigateToSession = useNavigateToSession();
    const sessions = latestSessionsOf(machineId, useSessions());
    // Must stay below the hooks, which React needs in the same order on each rendering. Without
    // sessions the group's title goes too.
    if (sessions.length === 0) return null;
    return (
        <ItemGroup title={t('tabs.sessions')}>
            {sessions.map((session) => (
                <Item
                    key={session.id}
                    title={getSessionName(session)}
                    subtitle={getSessionSubtitle(session)}
                    onPress={() => navigateToSession(session.id)}
                />
            ))}
        </ItemGroup>
    );
}
