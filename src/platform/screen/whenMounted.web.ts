/** A browser has the views as soon as the drawing has ended, and shows them together with what a microtask changes. */
export const whenMounted = (call: () => void): void => queueMicrotask(call);
