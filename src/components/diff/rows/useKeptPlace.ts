import { useFlashListContext } from '@shopify/flash-list';
import { type RefObject, use, useEffect } from 'react';
import type { View } from 'react-native';
import { RowWindow } from './rowWindow';

/** Keeps the place in a list where somebody reads lines that break, when the phone is turned and they break anew. */
export function useKeptPlace(body: RefObject<View | null>, breaks: boolean): void {
    const movement = use(RowWindow);
    const list = useFlashListContext();
    useEffect(() => {
        if (!movement || !breaks) return;
        let last = { width: 0, share: 0 };
        return movement.subscribe(() =>
            body.current?.measureInWindow((_left, top, width, height) => {
                const { share } = last;
                // A covered screen has no size.
                if (width === 0) return;
                if (width !== last.width && share > 0 && share < 1) {
                    movement.shift(top + share * height);
                    list?.layout();
                }
                last = { width, share: -top / height };
            }),
        );
    }, [movement, list, body, breaks]);
}
