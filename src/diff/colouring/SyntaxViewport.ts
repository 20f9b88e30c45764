import type { SyntaxPriority } from './job';

/** The `viewabilityConfig` of a list that feeds a `SyntaxViewport`. */
export const SYNTAX_VIEWABILITY = { itemVisiblePercentThreshold: 1, minimumViewTime: 0 };

/** Knows which items of a list are on the screen, so that they are coloured first. */
export class SyntaxViewport {
    private visible = new Set<string>();
    private readonly listeners = new Map<string, Set<() => void>>();

    /** Made to be a list's `onViewableItemsChanged`. */
    readonly update = ({ viewableItems }: { viewableItems: readonly { key: string; isViewable: boolean }[] }): void => {
        const before = this.visible;
        const after = new Set(viewableItems.filter(({ isViewable }) => isViewable).map(({ key }) => key));
        this.visible = after;
        for (const key of [...before, ...after]) {
            if (before.has(key) === after.has(key)) continue;
            for (const listener of this.listeners.get(key) ?? []) listener();
        }
    };

    priority(key: string): SyntaxPriority {
        return this.visible.has(key) ? 2 : 1;
    }

    subscribe(key: string, listener: () => void): () => void {
        const listeners = this.listeners.get(key) ?? new Set();
        this.listeners.set(key, listeners.add(listener));
        return () => {
            if (listeners.delete(listener) && listeners.size === 0) this.listeners.delete(key);
        };
    }
}
