/** What a computer can get wrong in the records that it writes. */
export const RECORD_FAULTS = {
    key: 'a session whose data key does not open',
    metadata: 'session metadata without its host',
    state: 'agent state with one wrong value',
    message: 'a message of an unknown shape',
} as const;
export type RecordFault = keyof typeof RECORD_FAULTS;

export class RecordFaults {
    private readonly left = new Map<RecordFault, number>();

    /** Without `times`, the fault lasts until somebody sets it to 0. */
    set(fault: RecordFault, times = Number.POSITIVE_INFINITY): void {
        this.left.set(fault, times);
    }

    take(fault: RecordFault): boolean {
        const left = this.left.get(fault) ?? 0;
        if (left > 0) this.left.set(fault, left - 1);
        return left > 0;
    }
}
