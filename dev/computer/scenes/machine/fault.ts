/*
 * Turns the words of a command into fault switches. There are two stores: the relay's faults, and
 * the record faults, which have names and a count. "list" shows only the first store, while "off"
 * empties both. Any word other than "list", "off" and "record" is taken as a kind of relay fault,
 * and the schema decides whether it is one.
 */
import { faultSchema } from '../../../relay/faults';
import type { Fault } from '../../../relay/relayTypes';
import { RECORD_FAULTS, type RecordFault } from '../../recordFaults';
import type { Scene } from '../scene';

/** For each kind of switch, the field that says what it does. Kinds that are not listed need no such field. */
const VALUE_FIELDS: Partial<Record<Fault['kind'], string>> = {
    delay: 'ms',
    status: 'status',
    refusal: 'result',
    callAnswer: 'answer',
    connection: 'action',
    updates: 'change',
    list: 'change',
    transfer: 'change',
};

export const fault: Scene = {
    name: 'fault',
    usage: `<kind> <place> [value] [times]|record ${Object.keys(RECORD_FAULTS).join('|')} [times]|list|off`,
    help: 'Fault switches, such as "fault delay /v1/sessions 3000", "fault callAnswer bash never 1", "fault record key 1"',
    run: async ({ relay, recordFaults }, [kind = 'list', ...args]) => {
        switch (kind) {
            case 'list':
                // With no entries the joined text is empty and therefore falsy, which brings up
                // the sentence instead.
                return (
                    relay.faults
                        .list()
                        .map((entry) => JSON.stringify(entry))
                        .join('\n') || 'No fault is switched on'
                );
            case 'off':
                relay.faults.clear();
                // Record faults have no clear here, so each known name gets a count of 0.
                for (const name of Object.keys(RECORD_FAULTS)) recordFaults.set(name as RecordFault, 0);
                return 'No faults any more';
            case 'record': {
                const [name, times] = args;
                if (!name || !(name in RECORD_FAULTS))
                    throw new Error(`One of: ${Object.keys(RECORD_FAULTS).join(', ')}`);
                // A missing count is passed on as undefined, because Number(undefined) would make
                // it NaN.
                recordFaults.set(name as RecordFault, times === undefined ? undefined : Number(times));
                return `From now on: ${RECORD_FAULTS[name as RecordFault]}`;
            }
            default: {
                const field = VALUE_FIELDS[kind as Fault['kind']];
                const [at = '*', ...rest] = args;
                // Takes a word only if the kind has a value field, so the order of the two shifts
                // matters. "delay /v1/sessions 3000" gives ms 3000 and no times, whereas in
                // "lostAnswer * 2" the 2 is already the times.
                const value = field ? { [field]: parse(rest.shift()) } : {};
                const times = rest.shift();
                // Spreading undefined adds nothing, so without a count the key "times" is absent.
                const parsed = faultSchema.safeParse({ kind, at, ...value, ...(times && { times: Number(times) }) });
                if (!parsed.success) throw new Error(`Not a fault switch: ${parsed.error.issues[0]?.message}`);
                relay.faults.set(parsed.data);
                return `Switched on: ${JSON.stringify(parsed.data)}`;
            }
        }
    },
};

/** Reads a number, a JSON object or a word. "null" stays a word, because it names a kind of answer. */
function parse(value = ''): unknown {
    // Only digits up to the end make a number: 3000 is parsed, but 1.5 and -1 stay words. A broken
    // object makes JSON.parse throw.
    return /^(\d+$|\{)/.test(value) ? JSON.parse(value) : value;
}
