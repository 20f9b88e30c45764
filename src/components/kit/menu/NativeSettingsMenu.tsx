import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { DropdownMenu } from './DropdownMenu';
import { type OptionGroup, optionMenuItems } from './optionMenuItems';

interface Props {
    groups: OptionGroup[];
    /** The trigger: a tap on it opens the menu. */
    children: ReactNode;
    /** What the trigger is called by a screen reader. */
    accessibilityLabel?: string;
    /** Leaves the groups' names out of the items. */
    flat?: boolean;
    style?: StyleProp<ViewStyle>;
}

/** The options of several groups in one drop-down menu, in one column. */
export function NativeSettingsMenu({ groups, children, accessibilityLabel, flat = false, style }: Props) {
    const items = optionMenuItems(groups, flat);
    return (
        <DropdownMenu
            items={items}
            label={accessibilityLabel}
            style={style}
            onChoose={(key) => items.find((item) => item.key === key)?.choose()}
        >
            {children}
        </DropdownMenu>
    );
}
