interface ViewNode {
    name: string;
    props: Record<string, unknown>;
    children: ViewNode[];
    handle: unknown;
}

export interface PlayedViews {
    /** What the renderer calls to make views. */
    manager: object;
    /** What stands on the screen, in reading order. Newer screens follow older ones. */
    texts(): string[];
    /** How often the screen has changed. */
    drawings(): number;
    /** Words that are not inside a text view: the phone draws none of them, or ends the app. */
    strayTexts(): string[];
}

/** The phone's view tree. Every view is as large as the screen. */
export function playViews(safeArea: { frame: object }): PlayedViews {
    let root: ViewNode[] = [];
    let drawings = 0;
    let sendEvent: (handle: unknown, name: string, payload: unknown) => void = () => {};

    const copy = (node: ViewNode, children = node.children, props = {}): ViewNode => ({
        ...node,
        children: [...children],
        props: { ...node.props, ...props },
    });
    const manager = {
        createNode: (_tag: number, name: string, _root: number, props: ViewNode['props'] | null, handle: unknown) => {
            if (name === 'RNCSafeAreaProvider') setTimeout(() => sendEvent(handle, 'topInsetsChange', safeArea));
            if (props?.onLayout) setTimeout(() => sendEvent(handle, 'topLayout', { layout: safeArea.frame }));
            return { name, props: props ?? {}, children: [], handle };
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
            root = set;
            drawings += 1;
        },
        registerEventHandler: (handler: typeof sendEvent) => {
            sendEvent = handler;
        },
        measure: (_node: ViewNode, tell: (...sizes: number[]) => void) => tell(0, 0, 100, 50, 0, 0),
        measureInWindow: (_node: ViewNode, tell: (...sizes: number[]) => void) => tell(0, 0, 100, 50),
        getBoundingClientRect: () => [0, 0, 100, 50],
        unstable_DefaultEventPriority: 16,
        unstable_getCurrentEventPriority: () => 16,
    };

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
    return { manager, drawings: () => drawings, texts: () => collect(false), strayTexts: () => collect(true) };
}
