/*
 * Builds the form's view from the draft and the synced data, then passes it to `settleDraft` once
 * it is drawn. A correction there changes the draft, which leads back here with the corrected
 * choices.
 */
import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { useProjects } from '@/sync/storage/hooks/machineHooks';
import { useSessions } from '@/sync/storage/hooks/sessionHooks';
import { settleDraft } from './draftChanges';
import { describeForm, type NewSessionForm, pickChoices } from './newSessionForm';

export function useNewSessionForm(): NewSessionForm {
    const form = describeForm({
        draft: useNewSessionDraft(useShallow(pickChoices)),
        computers: useMachineChoices(),
        sessions: (useSessions() ?? []).filter((entry) => typeof entry !== 'string'),
        projects: useProjects(),
        agentDefaults: useSetting('agentDefaultOverrides'),
    });
    // The correction writes to the store that this hook reads, so it waits for the effect instead
    // of running during the draw.
    useEffect(() => settleDraft(form), [form]);
    return form;
}
