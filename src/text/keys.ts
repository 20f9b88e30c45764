import type { TextTable } from './tables/en';

type TextFunction = (params: never) => string;

/** The dotted paths of all entries of a table that are of one kind. */
type Paths<Table, Kind, Prefix extends string = ''> = {
    [Name in keyof Table & string]: Table[Name] extends Kind
        ? `${Prefix}${Name}`
        : Table[Name] extends string | TextFunction
          ? never
          : Paths<Table[Name], Kind, `${Prefix}${Name}.`>;
}[keyof Table & string];

/** The key of a text without parameters, such as a label. */
export type PlainTextKey = Paths<TextTable, string>;

/** The key of a text that is composed from parameters. */
type ComposedTextKey = Paths<TextTable, TextFunction>;

export type TextKey = PlainTextKey | ComposedTextKey;

type Entry<Table, Key> = Key extends keyof Table
    ? Table[Key]
    : Key extends `${infer Name}.${infer Rest}`
      ? Name extends keyof Table
          ? Entry<Table[Name], Rest>
          : never
      : never;

/**
 * The arguments that must follow the key in a call of `t`. For a key that is chosen at run time, they must fit every
 * text that the key may name.
 */
export type TextArguments<Key extends TextKey> = [Key] extends [PlainTextKey]
    ? []
    : [Entry<TextTable, Extract<Key, ComposedTextKey>>] extends [(params: infer Params) => string]
      ? [params: Params]
      : never;
