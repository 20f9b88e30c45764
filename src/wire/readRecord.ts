import { z } from 'zod';
import { isFields } from '@/utils/values/fields';

/**
 * Reads the record of a computer that may be older or newer than this app. If the record does not fit its schema, only
 * the malformed parts are left out: a member counts as missing, a list or a map loses the entry. The whole record fails
 * if a required member is malformed. A member with `catch` is replaced as a whole.
 */
export function readRecord<Output>(schema: z.ZodType<Output>, value: unknown): z.ZodSafeParseResult<Output> {
    const whole = schema.safeParse(value);
    if (whole.success) return whole;
    const rest = leaveOutMisfits(schema, value);
    return rest === value ? whole : schema.safeParse(rest);
}

/** Returns the value itself if it has no parts that could be left out. */
function leaveOutMisfits(schema: z.core.$ZodType, value: unknown): unknown {
    if (isWrapper(schema)) return leaveOutMisfits(schema.unwrap(), value);
    if (schema instanceof z.ZodArray && Array.isArray(value)) {
        return value.flatMap((entry) => fitting(schema.element, entry));
    }
    if (!isFields(value)) return value;
    if (schema instanceof z.ZodRecord) {
        const entries = Object.entries(value).flatMap(([key, entry]) =>
            fitting(schema.valueType, entry).map((read) => [key, read] as const),
        );
        return Object.fromEntries(entries);
    }
    if (!(schema instanceof z.ZodObject)) return value;
    const rest = { ...value };
    for (const [key, member] of Object.entries<z.core.$ZodType>(schema.shape)) {
        if (!Object.hasOwn(value, key)) continue;
        const [read] = fitting(member, value[key]);
        if (read === undefined) delete rest[key];
        else rest[key] = read;
    }
    return rest;
}

/** A list with the value as it was read, or an empty list if it does not fit. */
function fitting(schema: z.core.$ZodType, value: unknown): unknown[] {
    const read = readRecord(schema as z.ZodType, value);
    return read.success ? [read.data] : [];
}

const isWrapper = (schema: z.core.$ZodType) =>
    schema instanceof z.ZodOptional ||
    schema instanceof z.ZodNullable ||
    schema instanceof z.ZodDefault ||
    schema instanceof z.ZodPrefault;
