/** The JSON text of a value. What JSON cannot say, such as the parameters of a call that has none, is null. */
export function toJson(value: unknown): string {
    return JSON.stringify(value) ?? 'null';
}
