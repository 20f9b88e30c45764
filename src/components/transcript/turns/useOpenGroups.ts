/*
 * Keeps which work groups are open, and brings that up to date with the person's attention during
 * rendering.
 */
import { useCallback, useState } from 'react';
import { useIsInBackground } from '@/hooks/useIsInBackground';
import type { AgentWorkGroupItem } from './groupMessages';
import { followAttention, NO_OPEN_GROUPS, toggleGroup } from './openGroups';

export function useOpenGroups(isActive: boolean, runningTurnId: string | null) {
    const isInBackground = useIsInBackground();
    const [noted, setNoted] = useState(NO_OPEN_GROUPS);
    const openGroups = followAttention(noted, { isActive, isInBackground, runningTurnId });
    // React renders again at once, and this ends because `followAttention` returns `noted` itself
    // when nothing changes.
    if (openGroups !== noted) setNoted(openGroups);
    const toggle = useCallback((group: AgentWorkGroupItem) => setNoted((latest) => toggleGroup(latest, group)), []);
    return { openGroups, toggle };
}
