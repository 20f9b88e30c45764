import { FRAME_MS } from './scrollView';

/** A part of an animation, as the app describes it to the phone. Other parts are named by their numbers. */
type AnimatedNode =
    | { type: 'value'; value: number }
    | { type: 'addition' | 'multiplication'; input: number[] }
    | { type: 'interpolation'; inputRange: [number, number]; outputRange: [number, number] }
    | { type: 'transform'; transforms: { property: string; nodeTag: number }[] }
    | { type: 'style'; style: { transform: number } }
    | { type: 'props'; props: { style: number } };

interface Follower {
    nativeEventPath: [string];
    animatedValueTag: number;
}

export interface PlayedKeyboard {
    /** Slides the keyboard to this height in points, the navigation bar included. A height of 0 closes it. */
    slideKeyboard(height: number): void;
}

interface KeyboardPlayer extends PlayedKeyboard {
    animations: object;
    /** How far the phone itself has moved this view down. Undefined for a view that moves only with React. */
    moveOf(viewTag: number): number | undefined;
    /** A dialog's window opens or closes, and takes the keyboard away. */
    closeWithDialog(): void;
}

/**
 * The keyboard, and the views that ride on it. The phone moves these by itself, and only tells React where they are.
 */
export function playKeyboard(emit: (name: string, event: object) => void): KeyboardPlayer {
    const nodes = new Map<number, AnimatedNode>();
    const parents = new Map<number, number>();
    const moved = new Map<number, number>();
    const followers: Follower[] = [];

    const valueAt = (tag: number): number => {
        const node = nodes.get(tag)!;
        switch (node.type) {
            case 'value':
                return node.value;
            case 'addition':
                return node.input.reduce((sum, part) => sum + valueAt(part), 0);
            case 'multiplication':
                return node.input.reduce((product, part) => product * valueAt(part), 1);
            case 'interpolation': {
                const [[from, to], [start, end]] = [node.inputRange, node.outputRange];
                return start + ((valueAt(parents.get(tag)!) - from) / (to - from)) * (end - start);
            }
            case 'transform':
                return valueAt(node.transforms.find(({ property }) => property === 'translateY')!.nodeTag);
            case 'style':
                return valueAt(node.style.transform);
            case 'props':
                return valueAt(node.props.style);
        }
    };
    const tell = (name: string, height: number) => emit(`KeyboardController::keyboard${name}`, { height });
    const move = (height: number) => {
        const event: Record<string, number> = { height, progress: Math.sign(height) };
        for (const { nativeEventPath, animatedValueTag: tag } of followers) {
            const value = event[nativeEventPath[0]]!;
            nodes.set(tag, { type: 'value', value });
            emit('onAnimatedValueUpdate', { tag, value });
        }
    };
    return {
        animations: {
            createAnimatedNode: (tag: number, node: AnimatedNode) => void nodes.set(tag, node),
            connectAnimatedNodes: (parent: number, child: number) => void parents.set(child, parent),
            connectAnimatedNodeToView: (tag: number, view: number) => void moved.set(view, tag),
            // A node that takes another one's place is connected before the other one is disconnected.
            disconnectAnimatedNodeFromView: (tag: number, view: number) => {
                if (moved.get(view) === tag) moved.delete(view);
            },
            addAnimatedEventToView: (_: number, name: string, follower: Follower) => {
                if (name === 'onKeyboardMove') followers.push(follower);
            },
        },
        moveOf: (view) => (moved.has(view) ? valueAt(moved.get(view)!) : undefined),
        slideKeyboard: (height) => {
            const end = height > 0 ? 'Show' : 'Hide';
            tell(`Will${end}`, height);
            move(height);
            tell(`Did${end}`, height);
            emit('onUserDrivenAnimationEnded', {});
        },
        // Nobody tells React that the views have come to rest. They move before the app's next frame, on a busy machine
        // too: of two timers that are equally long, the one that was set first runs first.
        closeWithDialog: () => {
            setTimeout(() => move(0), FRAME_MS);
            tell('DidHide', 0);
        },
    };
}
