import { useCallback, useState, useSyncExternalStore } from 'react';
import { appLifecycle } from '@/platform/appLifecycle';
import type { AgentWorkGroupItem } from './groupMessages';
import { followAttention, NO_OPEN_GROUPS, toggleGroup } from './openGroups';

const readInBackground = () => appLifecycle.current() === 'background';

export function useOpenGroups(isActive: boolean, runningTurnId: string | null) {
    const isInBackground = useSyncExternalStore(appLifecycle.subscribe, readInBackground);
    const [noted, setNoted] = useState(NO_OPEN_GROUPS);
    const openGroups = followAttention(noted, { isActive, isInBackground, runningTurnId });
    if (openGroups !== noted) setNoted(openGroups);
    const toggle = useCallback((group: AgentWorkGroupItem) => setNoted((latest) => toggleGroup(latest, group)), []);
    return { openGroups, toggle };
}
