import { z } from 'zod';

/**
 * The fields that most records are made of. Building a schema costs a hundred times more than checking a value with
 * it, and all of them are built while the app starts, so each of these exists once.
 */

export const text = z.string();
/** May be absent, but not null. */
export const optionalText = text.optional();
/** May be absent or null. */
export const nullishText = text.nullish();
export const nullableText = text.nullable();
export const filledText = text.min(1);

/**
 * Texts that people write about themselves. They are cut to a length that no row shows in full and that is quick to lay
 * out.
 */
export const words = text.transform((written) => written.slice(0, 1_000));

export const texts = z.array(text);
export const optionalTexts = texts.optional();
export const nullishTexts = texts.nullish();

export const number = z.number();
export const optionalNumber = number.optional();
export const nullishNumber = number.nullish();
/** A whole number, 0 or more. */
export const count = z.int().min(0);
/** A whole number greater than 0. */
export const positiveInteger = z.int().positive();

export const flag = z.boolean();
export const optionalFlag = flag.optional();
export const nullishFlag = flag.nullish();
/** Flags with a default: where a record lacks the field, `off` reads as false and `on` as true. */
export const off = flag.default(false);
export const on = flag.default(true);

/** A field that counts as absent if its value is malformed. The record needs `dropRefusedFields` as well. */
export const lenient = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);

/**
 * Removes the keys of malformed `lenient` fields. Only they can hold undefined here, because JSON has no such value.
 */
export function dropRefusedFields<Fields extends object>(fields: Fields): Fields {
    for (const key in fields) {
        if (fields[key] === undefined) delete fields[key];
    }
    return fields;
}
