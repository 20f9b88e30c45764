/*
 * Chooses the icon, title and text for a session that can't be shown. Only "deleted" is tested
 * for, so every other absence reads as locked.
 */
import type { IconName } from '@/components/kit/Icon';
import type { SessionAbsence } from '@/hooks/session/useSessionAbsence';
import { t } from '@/text/t';

export function absenceWords(absence: SessionAbsence): { icon: IconName; title: string; text: string } {
    return absence === 'deleted'
        ? { icon: 'trash-outline', title: t('errors.sessionDeleted'), text: t('errors.sessionDeletedDescription') }
        : {
              icon: 'lock-closed-outline',
              title: t('errors.sessionLocked'),
              text: t('errors.sessionLockedDescription'),
          };
}
