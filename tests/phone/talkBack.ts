import type { ViewNode } from './views';

type Props = ViewNode['props'];

interface State {
    busy?: boolean;
    expanded?: boolean;
    checked?: boolean | string;
}

export interface PlayedTalkBack {
    /** React has changed the view tree. */
    drawn(root: ViewNode[]): void;
    /** What the screen reader says of each thing that a finger finds, in reading order. */
    said(): string[];
    /** Each thing of which the screen reader does not say what stands there, a line each. */
    unheard(): string[];
}

const isSet = (value: unknown) => value !== undefined && value !== null && value !== false;

/** Whether the phone keeps a view with its children inside. A view that only lays out is taken out of the tree. */
function formsGroup(props: Props): boolean {
    const {
        collapsable,
        pointerEvents,
        nativeID,
        opacity = 1,
        zIndex,
        position,
        display,
        overflow = 'visible',
    } = props;
    const transform = (props.transform ?? []) as object[];
    return (
        collapsable === false ||
        pointerEvents === 'none' ||
        pointerEvents === 'box-only' ||
        Boolean(nativeID) ||
        opacity !== 1 ||
        transform.length > 0 ||
        (isSet(zIndex) && position !== 'static') ||
        display === 'none' ||
        overflow !== 'visible' ||
        (props.importantForAccessibility ?? 'auto') !== 'auto' ||
        ['accessible', 'accessibilityElementsHidden', 'accessibilityViewIsModal'].some((name) => isSet(props[name])) ||
        ['removeClippedSubviews', 'shadowColor', 'elevation'].some((name) => isSet(props[name]) && props[name] !== 0) ||
        Object.keys(props).some((name) => /^on(Click|Touch|Pointer|Responder|\w+ShouldSet)/.test(name) && props[name])
    );
}

/** Whether the phone keeps a view, though its children may be moved out of it. */
const formsView = (props: Props): boolean =>
    formsGroup(props) ||
    isSet(props.focusable) ||
    Boolean(props.testID) ||
    Boolean(props.backgroundColor) ||
    Object.keys(props).some((name) => /^border\w*Width$/.test(name) && isSet(props[name]));

const isKept = ({ name, props }: ViewNode) => name !== 'RCTView' || formsView(props);

const textOf = ({ name, props, children }: ViewNode): string =>
    name === 'RCTRawText' ? String(props.text) : children.map(textOf).join('');

/** A view's own name, as the phone puts it together. If nothing is to be said, the earlier name stays. */
function describe(props: Props, before: string): string {
    const { busy, checked } = (props.accessibilityState ?? {}) as State;
    const { text } = (props.accessibilityValue ?? {}) as { text?: string };
    const parts = [props.accessibilityLabel, checked === 'mixed' && 'mixed', busy === true && 'busy', text];
    return parts.filter((part) => isSet(part)).join(', ') || before;
}

/**
 * Whether a change makes the phone put the name together anew. It may not do so if something is no longer to be said.
 */
function isToldAnew(props: Props, before: Props): boolean {
    const hasChanged = (name: string) => props[name] !== before[name];
    const { busy, expanded, checked } = (props.accessibilityState ?? {}) as State;
    const { text } = (props.accessibilityValue ?? {}) as { text?: string };
    return (
        hasChanged('accessibilityLabel') ||
        hasChanged('accessibilityHint') ||
        (hasChanged('accessibilityState') &&
            (busy !== undefined || expanded !== undefined || typeof checked === 'string')) ||
        (hasChanged('accessibilityValue') && text !== undefined)
    );
}

/** Controls and texts as Android describes them to its screen reader, and as the screen reader puts them together. */
export function playTalkBack(): PlayedTalkBack {
    let root: ViewNode[] = [];
    let described = new Map<number, { props: Props; name: string }>();

    const nameOf = ({ tag }: ViewNode) => described.get(tag)?.name ?? '';
    const isHidden = ({ props }: ViewNode) =>
        props.importantForAccessibility === 'no-hide-descendants' || props.opacity === 0 || props.display === 'none';
    /** Whether a finger finds the view by itself. Then it is not part of what is said of the view around it. */
    const isFound = ({ name, props }: ViewNode) =>
        (isSet(props.accessible) && name !== 'AndroidProgressBar') ||
        name === 'AndroidSwitch' ||
        name === 'AndroidTextInput' ||
        (name === 'RCTText' && props.selectable === true) ||
        (name === 'RCTView' && isSet(props.focusable));

    /** What a view adds to the words of the one around it. */
    const wordsOf = (node: ViewNode): string[] => {
        const own = nameOf(node) || (node.name === 'RCTText' ? textOf(node) : '');
        if (node.name === 'RCTText' || (own && formsGroup(node.props))) return own ? [own] : [];
        return [...(own ? [own] : []), ...innerWords(node)];
    };
    const innerWords = (node: ViewNode) =>
        node.children.flatMap((child) => (isHidden(child) || isFound(child) ? [] : wordsOf(child)));
    const wholeNameOf = (node: ViewNode) => wordsOf(node).join(', ') || String(node.props.placeholder ?? '');

    const visit = (nodes: ViewNode[], see: (node: ViewNode, control: ViewNode | null) => void) => {
        const visitAll = (inner: ViewNode[], control: ViewNode | null) => {
            for (const node of inner) {
                if (isHidden(node)) continue;
                see(node, control);
                visitAll(node.children, isFound(node) ? node : control);
            }
        };
        visitAll(nodes, null);
    };

    const said = () => {
        const found: string[] = [];
        visit(root, (node, control) => {
            if (!isFound(node) && (control || (node.name !== 'RCTText' && !nameOf(node)))) return;
            const { accessibilityHint, accessibilityRole, role = accessibilityRole } = node.props;
            found.push([wholeNameOf(node), role, accessibilityHint].filter(Boolean).join(', '));
        });
        return found;
    };

    return {
        drawn(set) {
            root = set;
            const next: typeof described = new Map();
            const describeAll = (nodes: ViewNode[]) => {
                for (const node of nodes) {
                    const { tag, props } = node;
                    const last = described.get(tag);
                    if (last?.props === props) next.set(tag, last);
                    else if (isKept(node)) {
                        const before = last?.name ?? '';
                        const name = isToldAnew(props, last?.props ?? {}) ? describe(props, before) : before;
                        next.set(tag, { props, name });
                    }
                    describeAll(node.children);
                }
            };
            describeAll(set);
            described = next;
        },
        said,
        unheard() {
            const found: string[] = [];
            const read = said().map((words) => words.toLowerCase());
            visit(root, (node, control) => {
                const { name, props } = node;
                const should = describe(props, '');
                const shown = () => `${name} "${should || textOf(node)}"`;
                if (!isKept(node)) {
                    // A group may be named after a heading that is read anyway.
                    const isLost = props.accessibilityLiveRegion || (should && !read.includes(should.toLowerCase()));
                    if (isLost) found.push(`left out by the phone: ${shown()}`);
                    return;
                }
                if (nameOf(node) !== should) found.push(`still called "${nameOf(node)}": ${shown()}`);
                const { busy } = (props.accessibilityState ?? {}) as State;
                if (busy !== undefined && !props.accessibilityLabel) found.push(`only "busy" at work: ${shown()}`);
                if (isFound(node) && !wholeNameOf(node)) found.push(`without a name: ${shown()}`);
                if (name === 'AndroidProgressBar' && !should) found.push(`without a name: ${name}`);
                if (control && isFound(node) && !isSet(props.onClick) && name === 'RCTView') {
                    found.push(`no part of "${wholeNameOf(control)}": ${shown()}`);
                }
            });
            return found;
        },
    };
}
