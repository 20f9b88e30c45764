import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import type { VoiceConfig } from './useVoiceConfig';
import { providerLabel } from './voiceTexts';

/** A dialog draws all its buttons at once. */
const MOST_ENGINES = 50;

export function offerEngines(choices: readonly string[], { setProvider }: VoiceConfig): void {
    Modal.alert(t('voiceTts.providerTitle'), undefined, [
        ...choices
            .slice(0, MOST_ENGINES)
            .map((choice) => ({ text: providerLabel(choice), onPress: () => setProvider(choice) })),
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}

export async function askForKey({ setToken }: VoiceConfig): Promise<void> {
    const typed = await Modal.prompt(t('voiceTts.tokenPromptTitle'), t('voiceTts.tokenPromptMessage'), {
        placeholder: t('voiceTts.tokenPromptPlaceholder'),
        inputType: 'secure-text',
    });
    const key = typed?.trim();
    if (key) await setToken(key);
}

export function offerKeyActions(config: VoiceConfig): void {
    const clear = async () => {
        const options = { confirmText: t('voiceTts.tokenActionClear'), destructive: true };
        if (await Modal.confirm(t('voiceTts.tokenClearTitle'), t('voiceTts.tokenClearMessage'), options)) {
            await config.deleteToken();
        }
    };
    Modal.alert(t('voiceTts.tokenTitle'), undefined, [
        { text: t('voiceTts.tokenActionUpdate'), onPress: () => askForKey(config) },
        { text: t('voiceTts.tokenActionClear'), style: 'destructive', onPress: clear },
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}
