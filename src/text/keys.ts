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

/** The key of a text that stands as it is: what a table of labels holds. */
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

/** What must follow the key in a call of `t`. A key chosen at run time needs the parameters of each it may be. */
export type TextArguments<Key extends TextKey> = [Key] extends [PlainTextKey]
    ? []
    : [Entry<TextTable, Extract<Key, ComposedTextKey>>] extends [(params: infer Params) => string]
      ? [params: Params]
      : never;
