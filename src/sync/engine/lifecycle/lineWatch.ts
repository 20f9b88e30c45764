import type { EngineTimers } from '../engineTimers';

/** A shorter gap, such as each return to the app brings, is not worth a word. */
export const LINE_DOWN_AFTER_MS = 2_000;

/** Tells when somebody who looks has been without the relay for a while, and when that is over. */
export class LineWatch {
    private isMissed = false;
    private cancel = () => {};

    constructor(
        private readonly timers: Pick<EngineTimers, 'after'>,
        private readonly tell: (isLineDown: boolean) => void,
    ) {}

    /** `isMissed`: there is no connection, and the app is on the screen. */
    follow(isMissed: boolean): void {
        if (isMissed === this.isMissed) return;
        this.isMissed = isMissed;
        this.cancel();
        if (isMissed) this.cancel = this.timers.after(LINE_DOWN_AFTER_MS, () => this.tell(true));
        else this.tell(false);
    }
}
