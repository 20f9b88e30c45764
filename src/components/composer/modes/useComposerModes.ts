import { useMemo } from 'react';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { type ComposerModes, type ModeSources, resolveComposerModes } from './composerModes';

/** The modes, models and levels of effort that a session offers, and the current one of each. */
export function useComposerModes(session: ModeSources | null | undefined): ComposerModes {
    const overrides = useSetting('agentDefaultOverrides');
    const { metadata, permissionMode, modelMode, effortLevel } = session ?? {};
    return useMemo(
        () => resolveComposerModes({ metadata, permissionMode, modelMode, effortLevel }, overrides),
        [metadata, permissionMode, modelMode, effortLevel, overrides],
    );
}
