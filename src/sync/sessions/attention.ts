import { t } from '@/text/t';
import type { SessionState } from './sessionState';

/** The label of a dot that marks a session, for screen readers. */
export function describeAttention(state: SessionState | null): string {
    if (state === 'input_required') return t('status.inputRequired');
    return t(state === 'permission_required' ? 'status.permissionRequired' : 'status.unread');
}
