/*
 * Offers the avatar styles in a drop-down whose header shows the chosen one with a small sample.
 * Whether it is open is decided by the parent, which passes in `isOpen` and `onToggle`, while the
 * choice goes straight to the setting.
 */
import { AvatarBrutalist } from '@/components/kit/avatar/AvatarBrutalist';
import { AvatarGradient } from '@/components/kit/avatar/AvatarGradient';
import { AVATAR_STYLES, type AvatarStyle, normalizeAvatarStyle } from '@/components/kit/avatar/avatarStyle';
import { ChoiceItem } from '@/components/kit/list/ChoiceItem';
import { useSetting, useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { DropDown } from '../DropDown';
import { RowIcon } from '../RowIcon';

const labelOf = (style: AvatarStyle) => t(`settingsAppearance.avatarStyleOptions.${style}`);

export function AvatarStyleRows({ isOpen, onToggle }: { isOpen: boolean; onToggle: () => void }) {
    const [stored, setStyle] = useSettingMutable('avatarStyle');
    // The header, its sample and the check mark all use this normalized value, not the stored one,
    // so they agree with each other.
    const chosen = normalizeAvatarStyle(stored);
    return (
        <DropDown
            title={t('settingsAppearance.avatarStyle')}
            icon={<RowIcon name="person-circle-outline" />}
            value={labelOf(chosen)}
            sample={<AvatarSample kind={chosen} />}
            isOpen={isOpen}
            onToggle={onToggle}
        >
            {AVATAR_STYLES.map((style) => (
                <ChoiceItem
                    key={style}
                    title={labelOf(style)}
                    icon={<AvatarSample kind={style} />}
                    style={{ minHeight: 48, paddingVertical: 8 }}
                    checked={style === chosen}
                    onPress={() => {
                        setStyle(style);
                        // The list is open at this point, so the parent's toggle closes it, even
                        // when the pressed style was chosen already.
                        onToggle();
                    }}
                />
            ))}
        </DropDown>
    );
}

function AvatarSample({ kind }: { kind: AvatarStyle }) {
    // Read from the setting, so the samples follow the monochrome switch that sits in the same
    // group.
    const monochrome = useSetting('avatarMonochrome');
    // Every kind except 'gradient' falls to AvatarBrutalist, so a further style would need its own
    // branch. The id below is fixed, which makes the samples differ by style alone.
    const Generated = kind === 'gradient' ? AvatarGradient : AvatarBrutalist;
    return <Generated id="avatar-style-preview" size={28} monochrome={monochrome} />;
}
