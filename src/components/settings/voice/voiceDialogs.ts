import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import type { VoiceConfig } from './useVoiceConfig';
import { providerLabel } from './voiceTexts';

/** A dialog draws all its buttons at once, so there is a limit. */
const MOST_CHOICES = 50;

/** The message of a dialog. If there are several computers, the name of the shown one stands above it. */
const about = ({ computerName }: VoiceConfig, message?: string) =>
    [computerName, message].filter(Boolean).join('\n\n') || undefined;

export function offerComputers({ computers, chooseComputer }: VoiceConfig): void {
    Modal.alert(t('settingsAgents.machines'), undefined, [
        ...computers
            .slice(0, MOST_CHOICES)
            .map(({ name, machineId }) => ({ text: name, onPress: () => chooseComputer(machineId) })),
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}

export function offerEngines(choices: readonly string[], { setProvider }: VoiceConfig): void {
    Modal.alert(t('voiceTts.providerTitle'), undefined, [
        ...choices
            .slice(0, MOST_CHOICES)
            .map((choice) => ({ text: providerLabel(choice), onPress: () => setProvider(choice) })),
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}

export async function askForKey(config: VoiceConfig): Promise<void> {
    const typed = await Modal.prompt(t('voiceTts.tokenPromptTitle'), about(config, t('voiceTts.tokenPromptMessage')), {
        placeholder: t('voiceTts.tokenPromptPlaceholder'),
        inputType: 'secure-text',
    });
    const key = typed?.trim();
    if (key) await config.setToken(key);
}

export function offerKeyActions(config: VoiceConfig): void {
    const clear = async () => {
        const message = about(config, t('voiceTts.tokenClearMessage'));
        const options = { confirmText: t('voiceTts.tokenActionClear'), destructive: true };
        if (await Modal.confirm(t('voiceTts.tokenClearTitle'), message, options)) await config.deleteToken();
    };
    Modal.alert(t('voiceTts.tokenTitle'), about(config), [
        { text: t('voiceTts.tokenActionUpdate'), onPress: () => askForKey(config) },
        { text: t('voiceTts.tokenActionClear'), style: 'destructive', onPress: clear },
        { text: t('common.cancel'), style: 'cancel' },
    ]);
}
