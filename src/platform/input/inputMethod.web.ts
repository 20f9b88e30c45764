import type { KeepInputMethodKeys } from './inputMethod.types';

/** The keys that are down, and went down as the person's own. */
const pressed = new Set<string>();

/** Safari ends the word before it tells of the key that ended it: then only the number 229 shows whose it was. */
const isTaken = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229;

function goDown(event: KeyboardEvent): void {
    // Escape that has taken back a word, and is held for longer, is no new press.
    const isOwn = !isTaken(event) && (!event.repeat || pressed.has(event.code));
    if (isOwn) pressed.add(event.code);
    else {
        pressed.delete(event.code);
        event.stopImmediatePropagation();
    }
}

/**
 * A key that was taken comes up like any other, and dialogs close only then. How it went down differs: Safari's engine
 * may tell of it without a name, and Firefox not at all.
 */
function comeUp(event: KeyboardEvent): void {
    if (isTaken(event) || !pressed.delete(event.code)) event.stopImmediatePropagation();
}

/**
 * Only the window's first listener can keep a key from all others, such as those of a library's dialogs. What the key
 * does in a text field, the browser does all the same.
 */
export const keepInputMethodKeys: KeepInputMethodKeys = () => {
    window.addEventListener('keydown', goDown, { capture: true });
    window.addEventListener('keyup', comeUp, { capture: true });
};
