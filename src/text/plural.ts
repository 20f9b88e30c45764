/** English and its like have two forms: one for exactly 1, one for every other count, 0 included. */
export function plural(forms: { count: number; singular: string; plural: string }): string {
    return forms.count === 1 ? forms.singular : forms.plural;
}
