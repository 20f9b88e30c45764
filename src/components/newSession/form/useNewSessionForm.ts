import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { useProjects, useSessions, useSetting } from '@/sync/storage/storageHooks';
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
    useEffect(() => settleDraft(form), [form]);
    return form;
}
