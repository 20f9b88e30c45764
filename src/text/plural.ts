/** English and its like have two forms: one for exactly 1, one for every other count, 0 included. */
export function plural(forms: { count: number; singular: string; plural: string }): string {
    return forms.count === 1 ? forms.singular : forms.plural;
}

type ThreeForms = { count: number; one: string; few: string; many: string };

/** 2 to 4, 22 to 24 and so on, but not the teens. */
function isFew(count: number): boolean {
    const lastTwo = Math.abs(count) % 100;
    const last = lastTwo % 10;
    return last >= 2 && last <= 4 && (lastTwo < 12 || lastTwo > 14);
}

/** In Russian 21, 31 and 101 go with 1; 11 does not. */
export function russianPlural({ count, one, few, many }: ThreeForms): string {
    const lastTwo = Math.abs(count) % 100;
    if (lastTwo % 10 === 1 && lastTwo !== 11) return one;
    return isFew(count) ? few : many;
}

/** In Polish 1 stands alone: 21 goes with 5. */
export function polishPlural({ count, one, few, many }: ThreeForms): string {
    if (Math.abs(count) === 1) return one;
    return isFew(count) ? few : many;
}
