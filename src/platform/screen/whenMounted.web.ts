/** A browser has them as soon as the drawing has ended, and shows them with what is done then. */
export const whenMounted = (call: () => void): void => queueMicrotask(call);
