import { Pace } from '../computer/pace';

/** The random decisions of a simulation, which the same seed repeats. */
export class Dice extends Pace {
    constructor(seed: number) {
        super({ seed, tempo: 0 });
    }

    /** True in this share of the cases. */
    chance(share: number): boolean {
        return this.random() < share;
    }

    /** A whole number from 0 up to, but not including, the limit. */
    below(limit: number): number {
        return Math.floor(this.random() * limit);
    }

    /** One of the values. A value with twice the weight is twice as likely. */
    weighted<Value>(values: readonly (readonly [weight: number, value: Value])[]): Value {
        let place = this.random() * values.reduce((sum, [weight]) => sum + weight, 0);
        for (const [weight, value] of values) {
            place -= weight;
            if (place < 0) return value;
        }
        return values.at(-1)![1];
    }

    /** Undefined for an empty list. */
    any<Value>(values: readonly Value[]): Value | undefined {
        return values[this.below(values.length)];
    }
}
