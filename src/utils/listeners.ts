/**
 * The functions to call when something happens. One that is added or removed during a call counts from the next call
 * on.
 */
export class Listeners<News extends unknown[] = []> {
    private readonly all = new Set<(...news: News) => void>();

    /**
     * Returns the function that ends the subscription. An arrow function, because React calls it without its object.
     */
    readonly subscribe = (listener: (...news: News) => void): (() => void) => {
        this.all.add(listener);
        return () => void this.all.delete(listener);
    };

    get isEmpty(): boolean {
        return this.all.size === 0;
    }

    tell(...news: News): void {
        for (const listener of [...this.all]) listener(...news);
    }
}
