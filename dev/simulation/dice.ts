import { Pace } from '../computer/pace';

/** What decides about the course of a simulation. */
export class Dice extends Pace {
    constructor(seed: number) {
        super({ seed, tempo: 0 });
    }

    /** True in this share of the cases. */
    chance(share: number): boolean {
        return this.random() < share;
    }

    /** A whole number from 0 up to and without the limit. */
    below(limit: number): number {
        return Math.floor(this.random() * limit);
    }

    /** Undefined for an empty list. */
    any<Value>(values: readonly Value[]): Value | undefined {
        return values[this.below(values.length)];
    }
}
