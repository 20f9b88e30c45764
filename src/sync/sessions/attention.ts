import { t } from '@/text/t';
import type { SessionState } from './sessionState';

/** What a dot in place of words says. */
export function describeAttention(state: SessionState | null): string {
    if (state === 'input_required') return t('status.inputRequired');
    return t(state === 'permission_required' ? 'status.permissionRequired' : 'status.unread');
}
