/*
 * Lays out the voice settings: the speech card, the confirmation of transcripts and the autoplay
 * switch. The confirmation row keeps no state of its own: a press writes the setting, and the
 * subtitle follows from the value that is read back.
 */
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { Modal } from '@/modal/Modal';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { SettingSwitch } from '../SettingSwitch';
import { VoiceTtsCard } from './VoiceTtsCard';

export function VoiceSettings() {
    return (
        <ItemList>
            <VoiceTtsCard />
            <ConfirmationGroup />
            <ItemGroup title={t('voiceResult.autoplayTitle')} footer={t('voiceResult.autoplayFooter')}>
                <SettingSwitch
                    setting="voiceResultAutoplay"
                    title={t('voiceResult.autoplayTitle')}
                    icon="play-circle-outline"
                />
            </ItemGroup>
        </ItemList>
    );
}

function ConfirmationGroup() {
    const [mode, setMode] = useSettingMutable('voiceTranscriptConfirm');
    // Any value other than 'auto_trusted' is shown as always confirming, and a press then switches
    // to automatic.
    const isAuto = mode === 'auto_trusted';
    const title = t('voiceCommand.confirmModeTitle');
    const toggle = () => {
        setMode(isAuto ? 'confirm_always' : 'auto_trusted');
        // `isAuto` still holds the mode from before the press, so the alert appears only on the
        // way to automatic, not on the way back.
        if (!isAuto) Modal.alert(title, t('voiceCommand.confirmModeAutoEnabled'));
    };
    return (
        <ItemGroup title={title} footer={t('voiceCommand.confirmModeFooter')}>
            <Item
                title={title}
                titleLines={3}
                subtitle={isAuto ? t('voiceCommand.confirmModeAuto') : t('voiceCommand.confirmModeAlways')}
                icon={<RowIcon name="checkmark-done-outline" />}
                onPress={toggle}
            />
        </ItemGroup>
    );
}
