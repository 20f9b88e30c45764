/** Every field has to be given, if only as undefined. So the compiler names each place that lacks a new field. */
export type Complete<Fields> = { [Name in keyof Required<Fields>]: Fields[Name] };
