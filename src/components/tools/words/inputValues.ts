import { fieldsOf } from '@/utils/values/fields';

/** Readers for the values in a call. They come from another program, so a value of the wrong type counts as missing. */

export const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

export const nonEmptyText = (value: unknown): string | undefined => textOf(value) || undefined;

/** Undefined for a blank text. */
export const trimmedText = (value: unknown): string | undefined => textOf(value)?.trim() || undefined;

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** The fields of a list's first element. */
export const firstOf = (list: unknown) => fieldsOf(listOf(list)[0]);
