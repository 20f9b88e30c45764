import { type MenuComponentRef, MenuView } from '@react-native-menu/menu';
import { useRef } from 'react';
import { View } from 'react-native';
import type { DropdownMenuProps } from './DropdownMenu.types';

export function DropdownMenu({ items, onChoose, children, label, style }: DropdownMenuProps) {
    const menu = useRef<MenuComponentRef>(null);
    // `MenuView` opens only for a finger. A switch, a keyboard or a screen reader sends a click, for which the types of
    // `View` lack the prop.
    const clickable = { onClick: () => menu.current?.show() };
    return (
        <View accessible focusable role="button" aria-label={label} style={style} {...clickable}>
            <MenuView
                ref={menu}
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
