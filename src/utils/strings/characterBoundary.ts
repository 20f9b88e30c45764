/** Where to cut a text at or just before `at`, so that no character of two code units is halved. */
export function characterBoundary(text: string, at: number): number {
    return (text.codePointAt(at - 1) ?? 0) > 0xffff ? at - 1 : at;
}
