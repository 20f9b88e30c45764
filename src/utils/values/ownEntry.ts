/**
 * The entry of a record under a key from outside: an address, a notification, an agent's question. Plain access would
 * also find what every object inherits, such as "constructor".
 */
export function ownEntry<Value>(record: Readonly<Record<string, Value>>, key: string): Value | undefined {
    return Object.hasOwn(record, key) ? record[key] : undefined;
}
