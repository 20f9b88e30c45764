import type { EngineTimers } from '../engineTimers';

/** Shorter gaps are not reported, because every return to the app begins with one. */
export const LINE_DOWN_AFTER_MS = 2_000;

/** Reports when the app has been on the screen without a connection for a while, and when that is over. */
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
