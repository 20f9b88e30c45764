interface TextStorage {
    readonly length: number;
    key(index: number): string | null;
    getItem(key: string): string | null;
    setItem(key: string, value: string): void;
    removeItem(key: string): void;
}

function memoryStorage(): TextStorage {
    const values = new Map<string, string>();
    return {
        get length() {
            return values.size;
        },
        key: (index) => [...values.keys()][index] ?? null,
        getItem: (key) => values.get(key) ?? null,
        setItem: (key, value) => {
            values.set(key, value);
        },
        removeItem: (key) => {
            values.delete(key);
        },
    };
}

/**
 * Another page could show the app in an invisible frame, and trick a person into pressing its buttons. So nobody is
 * signed in there: in a frame the app keeps its data in memory only. Memory also serves in Node, and where the browser
 * refuses to store anything.
 */
const isOwnPage = typeof window !== 'undefined' && window.parent === window;

function openStorage(name: 'localStorage' | 'sessionStorage'): TextStorage {
    try {
        return (isOwnPage && window[name]) || memoryStorage();
    } catch {
        return memoryStorage();
    }
}

export const browserStorage = openStorage('localStorage');
/** Lives as long as the tab, also when the page is loaded anew. */
export const tabStorage = openStorage('sessionStorage');

/** Calls the listener with each change that another tab of this browser makes. */
export function hearOtherTabs(listener: (key: string, before: string | null, now: string | null) => void): void {
    if (!isOwnPage) return;
    window.addEventListener('storage', ({ key, oldValue, newValue }) => {
        if (key !== null) listener(key, oldValue, newValue);
    });
}
