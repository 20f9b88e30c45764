import { fieldsOf } from '@/utils/values/fields';

/** Readers for what a call carries. It comes from another program: a value of another type counts as missing. */

export const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

export const nonEmptyText = (value: unknown): string | undefined => textOf(value) || undefined;

/** Nothing for a blank text. */
export const trimmedText = (value: unknown): string | undefined => textOf(value)?.trim() || undefined;

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

/** The fields of a list's first element. */
export const firstOf = (list: unknown) => fieldsOf(listOf(list)[0]);
