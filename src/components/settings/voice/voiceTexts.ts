import { t } from '@/text/t';
import { type ConfigItem, type ConfigNotice, itemStatusKind, providerChoiceToLabelKey } from './configMessages';

const NOTICES = {
    setInvalid: 'voiceTts.noticeSetInvalid',
    setBusy: 'voiceTts.noticeSetBusy',
    setFailed: 'voiceTts.noticeSetFailed',
    envPriority: 'voiceTts.noticeEnvPriority',
} as const;

export const noticeText = (notice: ConfigNotice): string => t(NOTICES[notice]);

/** An engine that this version of the app does not know is shown under its own name. */
export function providerLabel(choice: string): string {
    const key = providerChoiceToLabelKey(choice);
    return key ? t(`voiceTts.${key}`) : choice;
}

export function tokenSubtitle({ status, value, active_source }: ConfigItem): string | undefined {
    switch (itemStatusKind(status)) {
        case 'needs_key':
            return t('voiceTts.tokenNeedsKey');
        case 'error':
            return t('voiceTts.tokenError');
        case 'ok':
            return value === 'configured' && active_source === 'env' ? t('voiceTts.tokenEnvActive') : undefined;
    }
}
