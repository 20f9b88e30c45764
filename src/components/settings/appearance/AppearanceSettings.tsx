/*
 * Builds the appearance page as one list of groups. AppearanceSettings itself holds a single piece
 * of state, namely which of its two drop-down rows is open; the settings are read and written by
 * the rows below it through the storage hooks. Theme and language have small components of their
 * own, so the hooks they need stay out of the page. A press on the theme row steps to the next
 * theme in place, while a press on the language row leaves for the language page.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { applyThemePreference, nextThemePreference } from '@/components/kit/theme/themePreference';
import { useLocalSettingMutable, useSetting } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { describeLanguage } from '../language/languageChoice';
import { RowIcon } from '../RowIcon';
import { SettingSwitch } from '../SettingSwitch';
import { ValueItem } from '../ValueItem';
import { AvatarStyleRows } from './AvatarStyleRows';
import { BubbleColorRows } from './BubbleColorRows';
import { DisplayGroup } from './DisplayGroup';

/**
 * The rows on this page that fold open. A further drop-down needs a name here before it can use
 * `opening`.
 */
type List = 'bubbleColor' | 'avatarStyle';

export function AppearanceSettings() {
    // One value serves both drop-downs, so at most one can be open. Null means that both are
    // closed.
    const [open, setOpen] = useState<List | null>(null);
    // Makes the two props that a drop-down needs. While 'bubbleColor' is open, a press on the
    // avatar row stores 'avatarStyle', which closes the one and opens the other in a single
    // update. A press on the row that is open already stores null.
    const opening = (list: List) => ({ isOpen: open === list, onToggle: () => setOpen(open === list ? null : list) });
    return (
        <ItemList>
            <ThemeGroup />
            <LanguageGroup />
            <ItemGroup title={t('settingsAppearance.chat')} footer={t('settingsAppearance.chatDescription')}>
                <SettingSwitch
                    setting="usageLimitShowRemaining"
                    title={t('settingsAppearance.usageLimitShowRemaining')}
                    subtitle={t('settingsAppearance.usageLimitShowRemainingDescription')}
                    icon="hourglass-outline"
                />
                <BubbleColorRows {...opening('bubbleColor')} />
            </ItemGroup>
            <ItemGroup title={t('settingsAppearance.avatars')} footer={t('settingsAppearance.avatarsDescription')}>
                <AvatarStyleRows {...opening('avatarStyle')} />
                <SettingSwitch
                    setting="avatarMonochrome"
                    title={t('settingsAppearance.avatarMonochrome')}
                    subtitle={t('settingsAppearance.avatarMonochromeDescription')}
                    icon="contrast-outline"
                />
            </ItemGroup>
            <ItemGroup title={t('settingsAppearance.input')} footer={t('settingsAppearance.inputDescription')}>
                <SettingSwitch
                    setting="alwaysShowContextSize"
                    title={t('settingsAppearance.alwaysShowContextSize')}
                    subtitle={t('settingsAppearance.alwaysShowContextSizeDescription')}
                    icon="speedometer-outline"
                />
            </ItemGroup>
            <DisplayGroup />
        </ItemList>
    );
}

/**
 * Looked up by the stored preference, so a new theme preference needs an entry here as well as its
 * two texts.
 */
const THEME_ICONS = { adaptive: 'phone-portrait-outline', light: 'sunny-outline', dark: 'moon-outline' } as const;

function ThemeGroup() {
    const [preference, setPreference] = useLocalSettingMutable('themePreference');
    const chooseNext = () => {
        // Worked out once and then used twice. `preference` keeps its old value until the next
        // render, so applying that instead would leave the app one step behind the row.
        const next = nextThemePreference(preference);
        setPreference(next);
        applyThemePreference(next);
    };
    return (
        <ItemGroup title={t('settingsAppearance.theme')} footer={t('settingsAppearance.themeDescription')}>
            <ValueItem
                title={t('settings.appearance')}
                subtitle={t(`settingsAppearance.themeDescriptions.${preference}`)}
                subtitleLines={0}
                detail={t(`settingsAppearance.themeOptions.${preference}`)}
                icon={<RowIcon name={THEME_ICONS[preference]} />}
                onPress={chooseNext}
            />
        </ItemGroup>
    );
}

function LanguageGroup() {
    const router = useRouter();
    // Null stands for the automatic choice. describeLanguage then adds the detected language, for
    // example "Automatic (Polski)".
    const preferred = useSetting('preferredLanguage');
    return (
        <ItemGroup title={t('settingsLanguage.title')} footer={t('settingsLanguage.description')}>
            <ValueItem
                title={t('settingsLanguage.currentLanguage')}
                detail={describeLanguage(preferred)}
                icon={<RowIcon name="language-outline" />}
                onPress={() => router.navigate('/settings/language')}
            />
        </ItemGroup>
    );
}
