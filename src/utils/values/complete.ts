/** With every field, if only as undefined, so that the compiler names each place that lacks a new one. */
export type Complete<Fields> = { [Name in keyof Required<Fields>]: Fields[Name] };
