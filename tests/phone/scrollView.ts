import { readFileSync } from 'node:fs';
import type { ViewNode } from './views';

/** The time between two frames of the phone. */
export const FRAME_MS = 16;
/** Every text has a line of its own, wherever it stands. */
const LINE = 30;
const MOVEMENT_MS = 250;
/** The phone does not notice smaller movements. */
const A_PIXEL = 0.3;
/** How far Android scrolls with each notch of a wheel. */
const NOTCH = 64;
/** The name by which the app's native code knows a turned list. */
const TURNED = /setOf\("(.+)"\)/.exec(
    readFileSync(new URL('../../scripts/phoneCode.cjs', import.meta.url), 'utf8'),
)?.[1];

export interface PlayedScrollView {
    /** React has changed the view tree. The phone mounts the change with its next frame. */
    drawn(root: ViewNode[]): void;
    dispatchCommand(view: ViewNode, name: string, values: unknown[]): void;
    measureLayout(view: ViewNode, from: ViewNode, fail: () => void, tell: (...sizes: number[]) => void): void;
    heightOf(view: ViewNode): number;
    /** How far the row with this text ends above the dock. */
    heightAboveDock(text: string): number;
    /**
     * A finger moves the list with this text by `distance`, away from the list's beginning. Then Android takes the
     * finger away, as with a swipe home, and does not report the end of the touch.
     */
    drag(text: string, distance: number): void;
    /** A mouse's wheel turns over this text, by one notch up. Android does not turn it with a turned list. */
    wheelUp(text: string): void;
    /**
     * A finger comes down on this text. A text that can be selected takes the focus, and its scroll view scrolls to it.
     */
    focus(text: string): void;
}

interface Scrolled {
    offset: number;
    /** The top of the view whose movements the offset follows. */
    anchorTop: number;
    /** The smooth movement that is under way. */
    movement: { from: number; to: number; since: number } | null;
}

/** A view and all views in it, each before its children. */
export function within(node: ViewNode, found: ViewNode[] = []): ViewNode[] {
    found.push(node);
    for (const child of node.children) within(child, found);
    return found;
}
const says = (node: ViewNode, text: string) =>
    within(node).some(({ props }) => String(props.text ?? '').includes(text));
const isApart = ({ props }: ViewNode) => props.position === 'absolute';

/**
 * Scroll views as Android moves them. In each frame Android first carries out the calls to views, then mounts what was
 * drawn. The offset follows the movement of the scroll view's anchor, which ends a smooth movement, but only if both
 * were mounted before. If the content has become shorter, the offset is pulled back to the new end.
 */
export function playScrollView(
    windowSize: () => { width: number; height: number },
    tell: (view: ViewNode, name: string, event: object) => void,
): PlayedScrollView {
    const scrolled = new Map<number, Scrolled>();
    /** The scroll views on the screen. */
    let scrollViews: ViewNode[] = [];
    const drawn: ViewNode[][] = [];
    const calls: (() => void)[] = [];
    let isFrameDue = false;

    const isScrollView = ({ name }: ViewNode) => name === 'RCTScrollView';
    const heightOf = (node: ViewNode): number => {
        if (typeof node.props.height === 'number') return node.props.height;
        if (isScrollView(node)) return windowSize().height;
        return node.name === 'RCTRawText' ? LINE : heightOfAll(node.children);
    };
    const heightOfAll = (nodes: ViewNode[]) =>
        nodes.reduce((sum, node) => sum + (isApart(node) ? 0 : heightOf(node)), 0);
    /** The place as it was laid out: Android ignores here whether a view is turned round. */
    const topIn = (node: ViewNode, inner: ViewNode): number => {
        if (node === inner) return 0;
        for (const [index, child] of node.children.entries()) {
            const top = topIn(child, inner);
            if (Number.isNaN(top)) continue;
            return top + (isApart(child) ? Number(child.props.top ?? 0) : heightOfAll(node.children.slice(0, index)));
        }
        return Number.NaN;
    };
    const findScrollViews = (nodes: ViewNode[]): ViewNode[] =>
        nodes.flatMap((node) => (isScrollView(node) ? node : findScrollViews(node.children)));
    const endOf = (view: ViewNode) => Math.max(0, heightOfAll(view.children) - windowSize().height);

    const mount = (root: ViewNode[]) => {
        scrollViews = findScrollViews(root);
        for (const view of scrollViews) {
            const state = scrolled.get(view.tag);
            if (state) state.offset = Math.min(state.offset, endOf(view));
        }
    };
    const followAnchors = () => {
        for (const view of scrollViews) {
            const anchorTop = Number(view.children[0]?.children[0]?.props.top ?? 0);
            const state = scrolled.get(view.tag);
            if (!state) scrolled.set(view.tag, { offset: 0, anchorTop, movement: null });
            else if (Math.abs(anchorTop - state.anchorTop) > A_PIXEL) {
                state.offset = Math.max(0, Math.min(state.offset + anchorTop - state.anchorTop, endOf(view)));
                Object.assign(state, { anchorTop, movement: null });
            }
        }
    };
    const move = (state: Scrolled, end: number) => {
        if (!state.movement) return;
        const { from, to, since } = state.movement;
        const share = Math.min(1, (performance.now() - since) / MOVEMENT_MS);
        // The movement begins and ends slowly.
        const way = (1 - Math.cos(share * Math.PI)) / 2;
        state.offset = Math.max(0, Math.min(from + (to - from) * way, end));
        if (share === 1) state.movement = null;
    };
    const runFrame = () => {
        isFrameDue = false;
        const before = new Map([...scrolled].map(([tag, { offset }]) => [tag, offset]));
        for (const call of calls.splice(0)) call();
        for (const root of drawn.splice(0)) mount(root);
        followAnchors();
        for (const view of scrollViews) {
            const state = scrolled.get(view.tag)!;
            move(state, endOf(view));
            if (state.movement) nextFrame();
            if (state.offset !== (before.get(view.tag) ?? 0)) tellOffset(view, state);
        }
    };
    const tellOffset = (view: ViewNode, { offset }: Scrolled) =>
        tell(view, 'topScroll', {
            contentOffset: { x: 0, y: offset },
            contentSize: { width: windowSize().width, height: heightOfAll(view.children) },
            layoutMeasurement: windowSize(),
            // Without this, a list that scrolls under a resting finger would take its press away.
            responderIgnoreScroll: true,
        });
    const nextFrame = () => {
        if (!isFrameDue) setTimeout(runFrame, FRAME_MS);
        isFrameDue = true;
    };

    const scrollBy = (view: ViewNode, distance: number) => {
        const state = scrolled.get(view.tag)!;
        const offset = Math.max(0, Math.min(state.offset + distance, endOf(view)));
        if (offset === state.offset) return;
        state.offset = offset;
        tellOffset(view, state);
    };
    const findRow = (text: string) => {
        for (const view of scrollViews) {
            const row = within(view).find((node) => isApart(node) && says(node, text));
            if (row) return { view, row, state: scrolled.get(view.tag)! };
        }
        return null;
    };

    return {
        drawn(root) {
            drawn.push(root);
            nextFrame();
        },
        dispatchCommand({ tag }, name, [, to, isAnimated]) {
            if (name !== 'scrollTo') return;
            calls.push(() => {
                const state = scrolled.get(tag);
                const view = scrollViews.find((other) => other.tag === tag);
                if (!state || !view) return;
                state.movement = { from: state.offset, to: Number(to), since: isAnimated ? performance.now() : 0 };
                if (!isAnimated) move(state, endOf(view));
            });
            nextFrame();
        },
        measureLayout(view, from, _, answer) {
            const isView = ({ tag }: ViewNode) => tag === view.tag;
            const around = isView(from) ? undefined : within(from).find(({ children }) => children.some(isView));
            const siblings = around?.children ?? [];
            const top = heightOfAll(siblings.slice(0, siblings.findIndex(isView)));
            answer(0, top, windowSize().width, heightOf(view));
        },
        heightOf,
        heightAboveDock(text) {
            const found = findRow(text);
            return found ? Number(found.row.props.top) - found.state.offset : Number.NaN;
        },
        drag(text, distance) {
            const { view } = findRow(text)!;
            tell(view, 'topScrollBeginDrag', {});
            scrollBy(view, distance);
        },
        wheelUp(text) {
            const { view } = findRow(text)!;
            scrollBy(view, view.props.nativeID === TURNED ? NOTCH : -NOTCH);
        },
        focus(text) {
            const { view, row, state } = findRow(text)!;
            const focused = within(row).find((node) => node.props.selectable === true && says(node, text));
            if (!focused) throw new Error(`"${text}" cannot be selected`);
            if (view.props.scrollsChildToFocus === false) return;
            const top = topIn(view, focused) - state.offset;
            const bottom = top + heightOf(focused) - windowSize().height;
            // A view that reaches beyond one edge only is scrolled into sight, as far as there is room for it.
            if (top > 0 && bottom > 0) scrollBy(view, Math.min(top, bottom));
            if (top < 0 && bottom < 0) scrollBy(view, Math.max(top, bottom));
        },
    };
}
