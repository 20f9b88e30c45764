import { z } from 'zod';
import { isFields } from '@/utils/values/fields';

/**
 * Reads the record of a computer that may be older or newer than this app. One that fits its schema is read as it is.
 * Of any other, only what does not fit is left out: a member counts as missing, a list or a map loses the entry. What a
 * record cannot do without takes the record with it, and what a schema puts right by `catch` holds whole or not at all.
 */
export function readRecord<Output>(schema: z.ZodType<Output>, value: unknown): z.ZodSafeParseResult<Output> {
    const whole = schema.safeParse(value);
    if (whole.success) return whole;
    const rest = leaveOutMisfits(schema, value);
    return rest === value ? whole : schema.safeParse(rest);
}

/** The value itself where it has no parts to lose. */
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

/** None or one. */
function fitting(schema: z.core.$ZodType, value: unknown): unknown[] {
    const read = readRecord(schema as z.ZodType, value);
    return read.success ? [read.data] : [];
}

const isWrapper = (schema: z.core.$ZodType) =>
    schema instanceof z.ZodOptional ||
    schema instanceof z.ZodNullable ||
    schema instanceof z.ZodDefault ||
    schema instanceof z.ZodPrefault;
