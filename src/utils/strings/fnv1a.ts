/** The 32-bit FNV-1a hash of a text's UTF-16 code units, in base 36. A quick fingerprint that anybody can forge. */
export function fnv1a(text: string): string {
    let hash = 2166136261;
    for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
    return (hash >>> 0).toString(36);
}
