import { setTimeout as wait } from 'node:timers/promises';
import { vi } from 'vitest';
import { type PlayedScrollView, playScrollView, within } from './scrollView';
import { type PlayedTalkBack, playTalkBack } from './talkBack';
import { playTextFields } from './textFields';

export interface ViewNode {
    tag: number;
    name: string;
    props: Record<string, unknown>;
    children: ViewNode[];
    handle: unknown;
}

interface Frame {
    x: number;
    y: number;
    width: number;
    height: number;
}

type Measure = (node: ViewNode, tell: (...sizes: number[]) => void) => void;

/** What the phone does to views by itself. */
interface Movements {
    moveOf(viewTag: number): number | undefined;
    closeWithDialog(): void;
}

export interface PlayedViews
    extends Pick<PlayedScrollView, 'heightAboveDock' | 'drag' | 'wheelUp' | 'focus'>,
        Pick<PlayedTalkBack, 'said' | 'unheard'> {
    /** What the renderer calls to make views. */
    manager: Record<'measure' | 'measureInWindow', Measure> &
        Pick<PlayedScrollView, 'measureLayout'> & {
            getBoundingClientRect(): number[];
        };
    /** What stands on the screen, in reading order. Newer screens follow older ones. */
    texts(): string[];
    /** Every view on the screen, each before its children. */
    all(): ViewNode[];
    /** How often the screen has changed. */
    drawings(): number;
    /** Words that are not inside a text view: the phone draws none of them, or ends the app. */
    strayTexts(): string[];
    /** The names that views have for a screen reader. */
    labels(): string[];
    /** The values of this style or other property, of all views on the screen that have one. */
    given(property: string): unknown[];
    /**
     * The texts whose changes a screen reader announces by itself. A region that only lays out does not count: the
     * phone takes it out of the tree.
     */
    told(): string[];
    /** Presses the topmost control with this name, or with this text in it, once there is one that takes a press. */
    press(name: string): Promise<void>;
    /**
     * Puts a finger on that control, moves it to `above` points above, lifts it, or lets a scrolling list take it over.
     */
    touch(name: string, phase: 'Start' | 'Move' | 'End' | 'Cancel', above?: number, at?: number): Promise<void>;
    /**
     * Rests a finger on that control until the phone has selected a text in it, and lifts the finger. Selecting does
     * not cancel the press.
     */
    hold(name: string, ms?: number): Promise<void>;
    /** Replaces the text of the topmost field with this name or placeholder. */
    type(name: string, text: string): Promise<void>;
    /** Types these letters behind that field's text, just before the field hears that the program has replaced it. */
    typeOn(name: string, letters: string): Promise<void>;
    /**
     * Gives the app's view another size, in points, and reports that nowhere else, as when the divider of a split
     * screen moves.
     */
    resize(width: number, height: number): void;
}

/** Longer than Android takes to select a text, and React Native to call a press a long one. */
const HOLD_MS = 600;

const isField = ({ name }: ViewNode) => name === 'AndroidTextInput';

/** The phone's view tree. Every view is as wide as the app's own view, and as high as its texts. */
export function playViews(screen: { insets: object; frame: Frame }, phone: Movements): PlayedViews {
    let safeArea = screen;
    let root: ViewNode[] = [];
    let drawings = 0;
    let sendEvent: (handle: unknown, name: string, payload: unknown) => void = () => {};
    const { drawn, heightOf, heightAboveDock, drag, wheelUp, focus, ...scrolling } = playScrollView(
        () => safeArea.frame,
        ({ handle }, name, event) => sendEvent(handle, name, event),
    );

    const fields = playTextFields(({ handle }, name, payload) => sendEvent(handle, name, payload));
    const talkBack = playTalkBack();

    const copy = (node: ViewNode, children = node.children, props = {}): ViewNode => ({
        ...node,
        children: [...children],
        props: { ...node.props, ...props },
    });
    const manager = {
        createNode: (tag: number, name: string, _root: number, props: ViewNode['props'] | null, handle: unknown) => {
            if (name === 'RNCSafeAreaProvider') setTimeout(() => sendEvent(handle, 'topInsetsChange', safeArea));
            const node: ViewNode = { tag, name, props: props ?? {}, children: [], handle };
            const layout = () => ({ ...safeArea.frame, height: heightOf(node) });
            if (props?.onLayout) setTimeout(() => sendEvent(handle, 'topLayout', { layout: layout() }));
            return node;
        },
        cloneNode: (node: ViewNode) => copy(node),
        cloneNodeWithNewProps: (node: ViewNode, props: object) => copy(node, undefined, props),
        // The new children may also be appended later.
        cloneNodeWithNewChildren: (node: ViewNode) => copy(node, []),
        cloneNodeWithNewChildrenAndProps: (node: ViewNode, props: object) => copy(node, [], props),
        createChildSet: () => [],
        appendChild: (parent: ViewNode, child: ViewNode) => void parent.children.push(child),
        appendChildToSet: (set: ViewNode[], child: ViewNode) => void set.push(child),
        completeRoot: (_tag: number, set: ViewNode[]) => {
            if (countDialogs(set) !== countDialogs(root)) setTimeout(phone.closeWithDialog);
            root = set;
            drawings += 1;
            drawn(set);
            fields.drawn(() => all().filter(isField));
            talkBack.drawn(set);
        },
        registerEventHandler: (handler: typeof sendEvent) => {
            sendEvent = handler;
        },
        ...scrolling,
        dispatchCommand: (...command: Parameters<typeof scrolling.dispatchCommand>) => {
            scrolling.dispatchCommand(...command);
            if (isField(command[0])) fields.dispatchCommand(...command);
        },
        measure: (({ tag }, tell) => tell(0, 0, 100, 50, 0, moveOf(tag, movedByReact) || 0)) as Measure,
        measureInWindow: ((_, tell) => tell(0, 0, 100, 50)) as Measure,
        getBoundingClientRect: () => [0, 0, 100, 50],
        unstable_DefaultEventPriority: 16,
        unstable_getCurrentEventPriority: () => 16,
    };

    const countDialogs = (nodes: ViewNode[]): number =>
        nodes.reduce((sum, { name, children }) => sum + +(name === 'RCTModalHostView') + countDialogs(children), 0);

    function collect(isStray: boolean): string[] {
        const found: string[] = [];
        const visit = (node: ViewNode, isInText: boolean) => {
            if (node.name === 'RCTRawText' && isInText !== isStray) found.push(String(node.props.text));
            const isText = node.name === 'RCTText' || node.name === 'RCTVirtualText';
            for (const child of node.children) visit(child, isText);
        };
        for (const node of root) visit(node, false);
        return found;
    }

    // React knows only what it has drawn last. Animations do not run here, so a view that follows one has no number.
    const movedByReact = ({ props }: ViewNode) =>
        ((props.transform ?? []) as { translateY?: number }[]).reduce(
            (sum, { translateY }) => sum + (translateY || 0),
            0,
        );
    const moved = (node: ViewNode) => phone.moveOf(node.tag) ?? movedByReact(node);
    /** How far below its place a view stands, together with all the views around it. */
    function moveOf(tag: number, moveOfOne: (node: ViewNode) => number, nodes = root): number {
        for (const node of nodes) {
            const inner = node.tag === tag ? 0 : moveOf(tag, moveOfOne, node.children);
            if (!Number.isNaN(inner)) return inner + moveOfOne(node);
        }
        return Number.NaN;
    }

    const all = () => root.flatMap((node) => within(node));
    const find = (name: string, fits: (node: ViewNode) => boolean) =>
        vi.waitFor(() => {
            const found = all().findLast(fits);
            if (!found) throw new Error(`No "${name}" among: ${collect(false).join(' | ')}`);
            return found;
        }, 15_000);
    const control = (name: string) =>
        find(
            name,
            (node) =>
                Boolean(node.props.onClick) &&
                (node.props.accessibilityState as { disabled?: boolean } | undefined)?.disabled !== true &&
                (node.props.accessibilityLabel === name || within(node).some(({ props }) => props.text === name)),
        );
    const field = (name: string) =>
        find(name, (node) => isField(node) && [node.props.accessibilityLabel, node.props.placeholder].includes(name));
    const touch: PlayedViews['touch'] = async (name, phase, above = 0, at = performance.now()) => {
        const { handle, tag } = await control(name);
        const pageY = 25 + moveOf(tag, moved) - above;
        const finger = { identifier: 0, target: tag, pageX: 50, pageY, timestamp: at };
        const touches = phase === 'Start' || phase === 'Move' ? [finger] : [];
        sendEvent(handle, `topTouch${phase}`, { ...finger, touches, changedTouches: [finger] });
    };
    return {
        manager,
        heightAboveDock,
        drag,
        wheelUp,
        focus,
        said: talkBack.said,
        unheard: talkBack.unheard,
        all,
        drawings: () => drawings,
        texts: () => collect(false),
        strayTexts: () => collect(true),
        labels: () => all().flatMap(({ props }) => (props.accessibilityLabel as string | undefined) ?? []),
        told: () =>
            all()
                .filter(({ props }) => props.accessibilityLiveRegion === 'polite' && props.collapsable === false)
                .map((region) =>
                    within(region)
                        .flatMap(({ props }) => props.text ?? [])
                        .join(' '),
                ),
        given: (property) => all().flatMap(({ props }) => props[property] ?? []),
        press: async (name) => sendEvent((await control(name)).handle, 'topClick', {}),
        touch,
        hold: async (name, ms = HOLD_MS) => {
            await touch(name, 'Start');
            await wait(ms);
            await touch(name, 'End');
        },
        type: async (name, text) => fields.type(await field(name), text),
        typeOn: async (name, letters) => fields.typeOn(await field(name), letters),
        resize: (width, height) => {
            safeArea = { ...safeArea, frame: { x: 0, y: 0, width, height } };
            // Each of these views measures itself.
            for (const { name, handle } of all()) {
                if (name === 'RNCSafeAreaProvider') sendEvent(handle, 'topInsetsChange', safeArea);
            }
        },
    };
}
