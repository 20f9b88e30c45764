/*
 * Connects one yes-or-no setting to a switch row, reading and writing it through
 * useSettingMutable.
 */
import type { IconName } from '@/components/kit/Icon';
import { SwitchItem } from '@/components/kit/list/SwitchItem';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import type { Settings } from '@/sync/storage/settings/settings';
import { RowIcon } from './RowIcon';

/**
 * Keeps the names of settings whose value is a boolean. Others map to never and vanish from the
 * union, and `-?` keeps undefined out of it.
 */
type Flag = { [Key in keyof Settings]-?: Settings[Key] extends boolean ? Key : never }[keyof Settings];

interface Props {
    setting: Flag;
    title: string;
    subtitle?: string;
    icon: IconName;
    showDivider?: boolean;
}

/** The switch of a setting that all devices of the account share. */
export function SettingSwitch({ setting, icon, ...row }: Props) {
    const [value, setValue] = useSettingMutable(setting);
    return <SwitchItem {...row} icon={<RowIcon name={icon} />} value={value} onValueChange={setValue} />;
}
