import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

interface DropdownItem {
    key: string;
    text: string;
    isDisabled: boolean;
}

export interface DropdownMenuProps {
    items: DropdownItem[];
    onChoose: (key: string) => void;
    /** The trigger: a tap on it opens the menu. */
    children: ReactNode;
    /** What the trigger is called by a screen reader. */
    label?: string;
    style?: StyleProp<ViewStyle>;
}
