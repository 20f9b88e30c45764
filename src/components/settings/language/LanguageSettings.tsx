/*
 * Lists the automatic choice and the supported languages, and turns a press into a stored
 * preference followed by a reload. The check mark follows the stored preference, while `spoken` is
 * the language that the running app uses. The two can differ, so a press is compared with both
 * before it is ignored.
 */
import { useState } from 'react';
import { ChoiceItem } from '@/components/kit/list/ChoiceItem';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { useUpdates } from '@/hooks/useUpdates';
import { Modal } from '@/modal/Modal';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { getCurrentLanguage } from '@/text/language';
import { getLanguageNativeName, SUPPORTED_LANGUAGE_CODES } from '@/text/languages';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { automaticLanguageName, currentLanguageChoice, type LanguageChoice } from './languageChoice';

/**
 * A fixed pause between storing the choice and reloading. It gives the change a moment to be taken
 * up but waits for no result.
 */
const RESTART_AFTER_MS = 100;

/** The language is chosen once at the start, so a change starts the app again. */
export function LanguageSettings() {
    const [preferred, setPreferred] = useSettingMutable('preferredLanguage');
    // Worked out once when the page mounts, so the subtitle of the automatic row and the
    // comparison on a press use the same name.
    const [detected] = useState(() => automaticLanguageName());
    const spoken = getLanguageNativeName(getCurrentLanguage());
    const { reloadApp } = useUpdates();
    const current = currentLanguageChoice(preferred);

    const handleLanguageChange = async (key: LanguageChoice) => {
        // A language that was chosen on another device is used on this one only after the next start.
        const isSpoken = (key === 'auto' ? detected : getLanguageNativeName(key)) === spoken;
        // With 'ja' stored while the app still runs in English, the Japanese row is checked but
        // `isSpoken` is false, so pressing it still offers the restart.
        if (key === current && isSpoken) return;
        // Declining leaves the preference untouched, since nothing has been stored yet.
        if (!(await Modal.confirm(t('settingsLanguage.needsRestart'), t('settingsLanguage.needsRestartMessage'))))
            return;
        // Automatic is stored as null; currentLanguageChoice turns that back into 'auto' for the
        // check mark.
        setPreferred(key === 'auto' ? null : key);
        setTimeout(reloadApp, RESTART_AFTER_MS);
    };
    const row = (key: LanguageChoice, title: string, subtitle?: string) => (
        <ChoiceItem
            key={key}
            title={title}
            subtitle={subtitle}
            icon={<RowIcon name="language-outline" />}
            checked={key === current}
            onPress={() => handleLanguageChange(key)}
        />
    );
    return (
        <ItemList>
            <ItemGroup title={t('settingsLanguage.currentLanguage')} footer={t('settingsLanguage.description')}>
                {row(
                    'auto',
                    t('settingsLanguage.automatic'),
                    `${t('settingsLanguage.automaticSubtitle')} (${detected})`,
                )}
                {SUPPORTED_LANGUAGE_CODES.map((code) => row(code, getLanguageNativeName(code)))}
            </ItemGroup>
        </ItemList>
    );
}
