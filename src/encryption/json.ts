/** The JSON text of a value. Undefined, such as the parameters of a call that has none, becomes `null`. */
export function toJson(value: unknown): string {
    return JSON.stringify(value) ?? 'null';
}
