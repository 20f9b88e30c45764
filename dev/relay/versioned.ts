import type { WriteResult } from './relayTypes';

type VersionedRecord<Name extends string, Value> = { [Key in Name]: Value } & { [Key in `${Name}Version`]: number };

/**
 * Compare-and-set of one value beside its version (`metadata` and `metadataVersion`).
 * Without an expected version the write always wins.
 */
export function writeVersioned<Name extends string, Value>(
    record: VersionedRecord<Name, Value>,
    name: Name,
    value: Value,
    expectedVersion?: number,
): WriteResult<Value> {
    const versions = record as Record<`${Name}Version`, number>;
    const values = record as Record<Name, Value>;
    const current = versions[`${name}Version`];
    if (expectedVersion !== undefined && expectedVersion !== current) {
        return { result: 'version-mismatch', version: current, value: values[name] };
    }
    values[name] = value;
    versions[`${name}Version`] = current + 1;
    return { result: 'success', version: current + 1 };
}
