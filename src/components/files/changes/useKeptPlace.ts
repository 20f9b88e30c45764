import type { FlashListRef } from '@shopify/flash-list';
import { type RefObject, useCallback, useRef } from 'react';
import type { NativeScrollEvent } from 'react-native';
import { whenMounted } from '@/platform/screen/whenMounted';

/** For as long after a turn the list measures its items anew, and moves by itself. */
const SETTLES_MS = 1_000;

/** By more than a browser's scroll bar. */
const isOtherWidth = (one: number, other: number) => Math.abs(one - other) > 20;
const isSameOffset = (one: number, other: number) => Math.abs(one - other) <= 1;

/** The item at the top, and how much of it is above. Nobody is among the items if that is less than nothing. */
interface Place {
    key: string;
    above: number;
    height: number;
    /** How far the list is scrolled to show it there. */
    offset: number;
}

/**
 * Keeps the place where somebody reads when the phone is turned: documents break anew then, so whatever stands below them
 * moves, often by many screens.
 */
export function useKeptPlace<Item>(list: RefObject<FlashListRef<Item> | null>, keyOf: (item: Item) => string) {
    const place = useRef<Place>({ key: '', above: -1, height: 0, offset: 0 });
    const laidOutWidth = useRef(0);
    /** Set by a turn. Once the list has come back to the place, whoever scrolls on leaves it. */
    const turn = useRef<{ settledAt: number; isBack: boolean }>(undefined);

    const note = (view: FlashListRef<Item>) => {
        const index = view.getFirstVisibleIndex();
        const [item, layout] = [view.props.data?.[index], view.getLayout(index)];
        if (!item || !layout) return;
        const offset = view.getAbsoluteLastScrollOffset();
        const above = offset - view.getFirstItemOffset() - layout.y;
        place.current = { key: keyOf(item), above, height: layout.height, offset };
    };
    const scrolled = ({ layoutMeasurement, contentOffset: { y }, contentSize }: NativeScrollEvent) => {
        const { offset } = place.current;
        const end = () => contentSize.height - layoutMeasurement.height;
        const isTurned = () => isOtherWidth(layoutMeasurement.width, laidOutWidth.current);
        // When the phone is turned upright, its taller window pulls the list back from its end before it is laid out.
        const isPulledBack = y < offset && isTurned() && y > end() - 1;
        if (!list.current || isPulledBack) return;
        if (turn.current && performance.now() < turn.current.settledAt) {
            const isBack = isSameOffset(y, Math.min(offset, end()));
            turn.current.isBack ||= isBack;
            if (isBack || !turn.current.isBack) return;
        }
        turn.current = undefined;
        note(list.current);
    };
    const laidOut = () => {
        const view = list.current;
        if (!view) return;
        const { width } = view.getWindowSize();
        const now = performance.now();
        const isTurned = laidOutWidth.current !== 0 && width !== laidOutWidth.current;
        laidOutWidth.current = width;
        if (isTurned) turn.current = { settledAt: now + SETTLES_MS, isBack: true };
        if (!turn.current || now >= turn.current.settledAt) return note(view);
        const { key, above, height } = place.current;
        const layout = view.getLayout(view.props.data?.findIndex((item) => keyOf(item) === key) ?? -1);
        if (!layout || above < 0) return;
        // Whatever else changes an item's height, such as an agent that writes on, changes it below.
        const nowAbove = isTurned ? (above * layout.height) / height : above;
        const offset = view.getFirstItemOffset() + layout.y + nowAbove;
        place.current = { key, above: nowAbove, height: layout.height, offset };
        turn.current.isBack = isSameOffset(offset, view.getAbsoluteLastScrollOffset());
        if (turn.current.isBack) return;
        whenMounted(() => {
            const isMeant = turn.current && place.current.offset === offset;
            if (isMeant) list.current?.scrollToOffset({ offset, animated: false });
        });
    };
    const release = useCallback(() => {
        turn.current = undefined;
    }, []);
    return { scrolled, laidOut, release };
}
