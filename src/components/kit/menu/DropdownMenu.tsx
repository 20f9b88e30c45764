import { MenuView } from '@react-native-menu/menu';
import { View } from 'react-native';
import type { DropdownMenuProps } from './DropdownMenu.types';

export function DropdownMenu({ items, onChoose, children, label, style }: DropdownMenuProps) {
    return (
        <View accessible role="button" aria-label={label} style={style}>
            <MenuView
                actions={items.map(({ key, text, isDisabled }) => ({
                    id: key,
                    title: text,
                    attributes: { disabled: isDisabled },
                }))}
                onPressAction={({ nativeEvent }) => onChoose(nativeEvent.event)}
            >
                {children}
            </MenuView>
        </View>
    );
}
