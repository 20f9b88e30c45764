import { type CSSProperties, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { ScrollView, type ViewStyle } from 'react-native';
import { Glide } from './glide';
import { markWithinMessage } from './markWithinMessage.web';
import type { ShiftingScrollViewProps } from './ShiftingScrollView.types';

const apart = {
    // Changes in the list cause no layout around it.
    position: 'absolute',
    inset: 0,
    contain: 'strict',
    // The browser's own anchoring would hold the rows by the wrong edge.
    overflowAnchor: 'none',
} as ViewStyle;

/**
 * While the list tries out heights its content may be too short for a moment, and the browser would scroll back for
 * good. This strut keeps the length that the content had when its rows were last in place.
 */
const strutStyle: CSSProperties = { position: 'absolute', width: 1, visibility: 'hidden' };

const LINE_HEIGHT = 20;
/** How far each key scrolls up, in lines or pages. An infinite distance leads to the end. */
const KEYS: Record<string, { lines?: number; pages?: number }> = {
    ArrowUp: { lines: 2 },
    ArrowDown: { lines: -2 },
    PageUp: { pages: 0.9 },
    PageDown: { pages: -0.9 },
    ' ': { pages: -0.9 },
    Home: { pages: Number.POSITIVE_INFINITY },
    End: { pages: Number.NEGATIVE_INFINITY },
    // A browser scrolls with these combinations too, and in this list it would scroll the wrong way.
    'Shift+ ': { pages: 0.9 },
    'Control+Home': { pages: Number.POSITIVE_INFINITY },
    'Control+End': { pages: Number.NEGATIVE_INFINITY },
    'Alt+ArrowUp': { pages: 0.9 },
    'Alt+ArrowDown': { pages: -0.9 },
    'Meta+ArrowUp': { pages: Number.POSITIVE_INFINITY },
    'Meta+ArrowDown': { pages: Number.NEGATIVE_INFINITY },
};
const CONTROLS = 'button, a, [role=radio], [role=checkbox]';
/** If the wheel does not turn for this long, the gesture has ended. */
const WHEEL_PAUSE_MS = 150;

export function ShiftingScrollView({
    ref,
    shiftRef,
    style,
    children,
    onScrollBeginDrag,
    onScrollEndDrag,
    ...props
}: ShiftingScrollViewProps) {
    const view = useRef<ScrollView>(null);
    const strut = useRef<HTMLDivElement>(null);
    const [glide] = useState(() => new Glide());

    useImperativeHandle(
        ref,
        () =>
            Object.assign(view.current!, {
                scrollTo({ y, animated }: { y: number; animated: boolean }) {
                    const element = elementOf(view.current);
                    glide.stop();
                    if (animated) glide.start(element, y - element.scrollTop);
                    else element.scrollTop = y;
                },
            }),
        [glide],
    );
    useImperativeHandle(
        shiftRef,
        () => ({
            // Nothing to do, because the strut keeps the content's length.
            drawn() {},
            shift(from, to) {
                if (from === to) return;
                elementOf(view.current).scrollTop += to - from;
                spanContent(strut.current!);
            },
        }),
        [],
    );

    useEffect(() => {
        const element = strut.current!;
        const sizes = new ResizeObserver(() => spanContent(element));
        sizes.observe(element.parentElement!);
        return () => sizes.disconnect();
    }, []);

    useEffect(() => readFromOldest(strut.current!.parentElement!));

    useEffect(() => {
        const content = strut.current!.parentElement!;
        return markWithinMessage(content, (node) => {
            const [rows] = rowsAndBeyond(content);
            return [...(rows?.children ?? [])].find((row) => row.contains(node));
        });
    }, []);

    const tellGesture = useEffectEvent((isMoving: boolean) =>
        (isMoving ? onScrollBeginDrag : onScrollEndDrag)?.({} as ScrollGesture),
    );

    useEffect(() => {
        const element = elementOf(view.current);
        let pause: ReturnType<typeof setTimeout> | undefined;
        const begin = () => {
            glide.stop();
            clearTimeout(pause);
            tellGesture(true);
        };
        const end = () => tellGesture(false);
        // The list is upside down, and the wheel would scroll it the wrong way. Sideways turns are for code and tables.
        const turnRound = (event: WheelEvent) => {
            if (event.ctrlKey || event.shiftKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
            event.preventDefault();
            begin();
            pause = setTimeout(end, WHEEL_PAUSE_MS);
            element.scrollTop -= event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE_HEIGHT : 1);
        };
        /** The control that the mouse has clicked, as long as it keeps the focus. */
        let clicked: Element | null = null;
        const noteClicked = ({ pointerType }: PointerEvent) => {
            clicked = pointerType === 'mouse' ? document.activeElement : null;
        };
        const forgetClicked = () => {
            clicked = null;
        };
        // Whoever writes after a click must not press the same control again with each blank, such as an answer that the
        // agent offers.
        const spareClicked = (event: KeyboardEvent) => {
            const isPress = event.key === ' ' || event.key === 'Enter';
            if (!isPress || event.target !== clicked || !clicked?.matches(CONTROLS)) return;
            event.preventDefault();
            event.stopPropagation();
        };
        // Keys would scroll the list the wrong way too.
        const turnKeyRound = (event: KeyboardEvent) => {
            const way = KEYS[heldWith(event) + event.key];
            if (!way || event.defaultPrevented) return;
            // Text fields use these keys themselves, and buttons and choices use the space key.
            const others = event.key === ' ' ? `${CONTROLS}, input, textarea` : 'input, textarea';
            if ((event.target as HTMLElement).closest(others)) return;
            event.preventDefault();
            const { lines = 0, pages = 0 } = way;
            const distance = lines * LINE_HEIGHT + pages * element.clientHeight;
            // A key that is held down, or pressed again, adds to the movement that is still under way.
            const ahead = glide.left * distance > 0 ? glide.left : 0;
            const place = element.scrollTop;
            const oldest = element.scrollHeight - element.clientHeight;
            if (place === (distance < 0 ? 0 : oldest)) return;
            begin();
            if (Number.isFinite(distance)) {
                // Entries that come during the movement make the way to the newest end longer, so it may aim beyond
                // that end.
                const to = Math.max(-element.clientHeight, Math.min(place + ahead + distance, oldest));
                glide.start(element, to - place, end);
            } else {
                // The ends may be too far away for a smooth movement.
                element.scrollTop = distance < 0 ? 0 : oldest;
                end();
                // The browser sends its scroll event only with the next frame. If rows were placed before that, the
                // tracker would still hold the old place, and take the reader away from the end again.
                element.dispatchEvent(new Event('scroll'));
            }
        };
        // Lets the list take the focus, so that it gets the keys after a click into its text.
        element.tabIndex = 0;
        element.addEventListener('pointerup', noteClicked);
        element.addEventListener('focusin', forgetClicked);
        element.addEventListener('keydown', spareClicked);
        element.addEventListener('keydown', turnKeyRound);
        element.addEventListener('wheel', turnRound, { passive: false });
        element.addEventListener('touchmove', begin, { passive: true });
        element.addEventListener('touchend', end);
        element.addEventListener('touchcancel', end);
        return () => {
            clearTimeout(pause);
            element.removeEventListener('pointerup', noteClicked);
            element.removeEventListener('focusin', forgetClicked);
            element.removeEventListener('keydown', spareClicked);
            element.removeEventListener('keydown', turnKeyRound);
            element.removeEventListener('wheel', turnRound);
            element.removeEventListener('touchmove', begin);
            element.removeEventListener('touchend', end);
            element.removeEventListener('touchcancel', end);
        };
    }, [glide]);

    // A browser sends scroll events only once in a frame anyway. With a longer interval the last one would come 100 ms
    // late.
    return (
        <ScrollView {...props} ref={view} scrollEventThrottle={1} style={[style, apart]}>
            <div ref={strut} style={strutStyle} />
            {children}
        </ScrollView>
    );
}

function heldWith({ ctrlKey, altKey, metaKey, shiftKey, key }: KeyboardEvent): string {
    const isUpwards = shiftKey && key === ' ';
    return `${ctrlKey ? 'Control+' : ''}${altKey ? 'Alt+' : ''}${metaKey ? 'Meta+' : ''}${isUpwards ? 'Shift+' : ''}`;
}

function spanContent(strut: HTMLElement): void {
    strut.style.height = `${strut.parentElement!.offsetHeight}px`;
}

/** The list's own elements: the one that holds the rows, and the one with what stands beyond the oldest. */
const rowsAndBeyond = (content: HTMLElement) => [...content.children].slice(-2) as HTMLElement[];

let named = 0;

/** Has Tab and a screen reader begin with the oldest entry. In the page the newest entry comes first. */
function readFromOldest(content: HTMLElement): void {
    const nameOf = (element: Element) => {
        element.id ||= `entry${++named}`;
        return element.id;
    };
    const setOrder = (parent: Element, children: HTMLElement[]) => {
        const order = children.map(nameOf).join(' ');
        if (parent.getAttribute('aria-owns') !== order) parent.setAttribute('aria-owns', order);
    };
    const [rows, beyond] = rowsAndBeyond(content);
    if (!rows || !beyond) return;
    const placeOf = ({ style }: HTMLElement) => Number.parseFloat(style.top);
    setOrder(
        rows,
        ([...rows.children] as HTMLElement[]).sort((first, second) => placeOf(second) - placeOf(first)),
    );
    setOrder(content, [beyond, rows]);
    // Tab does not heed that order, but this one. The rows tell theirs by themselves.
    content.style.setProperty('reading-flow', 'source-order');
    beyond.style.setProperty('reading-order', '-1');
}

type ScrollGesture = Parameters<NonNullable<ShiftingScrollViewProps['onScrollBeginDrag']>>[0];

const elementOf = (view: ScrollView | null) => view?.getScrollableNode() as HTMLElement;
