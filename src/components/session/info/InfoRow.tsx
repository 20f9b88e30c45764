import { Icon, type IconName } from '@/components/kit/Icon';
import { Item, type ItemProps } from '@/components/kit/list/Item';
import { COPIED_MS, useBriefly } from '@/hooks/useBriefly';
import { clipboard } from '@/platform/input/clipboard';

const COLORS = {
    blue: '#007AFF',
    violet: '#5856D6',
    green: '#34C759',
    orange: '#FF9500',
    red: '#FF3B30',
    yellow: '#FFCC00',
    grey: '#8E8E93',
};

/** How much of a fact is laid out: more than any honest computer tells, and little enough to lay out at once. */
const LONGEST_FACT = 2_000;

type InfoRowProps = Omit<ItemProps, 'icon' | 'subtitle'> & {
    subtitle?: string;
    icon: IconName;
    color?: keyof typeof COLORS;
};

export function InfoRow({ icon, color = 'blue', subtitle, ...row }: InfoRowProps) {
    return (
        <Item
            {...row}
            subtitle={subtitle?.slice(0, LONGEST_FACT)}
            subtitleLines={0}
            icon={<Icon name={icon} size={29} style={{ color: COLORS[color] }} />}
        />
    );
}

/** A row that copies its text when it is pressed. A check mark confirms it. */
export function CopyableItem({ copyText, ...row }: InfoRowProps & { copyText: string }) {
    const [isCopied, showCopied] = useBriefly(COPIED_MS);
    const color = isCopied ? '#30D158' : COLORS.grey;
    return (
        <InfoRow
            {...row}
            rightElement={<Icon name={isCopied ? 'checkmark' : 'copy-outline'} size={18} style={{ color }} />}
            onPress={() => void clipboard.writeText(copyText).then(showCopied, () => {})}
        />
    );
}
