/*
 * Checks the palette from two sides: a stored value that matches no colour must come out as blue,
 * and glass colours must be the opaque ones with an opacity added.
 */
import { expect, it } from 'vitest';
import {
    getNextUserMessageBubbleColor,
    resolveUserMessageBubbleColor,
    resolveUserMessageBubbleGlassColor,
} from './userMessageBubbleColors';

it('shows blue for every stored value it does not know', () => {
    // 'Green' differs only in case, and 'constructor' is a name that plain objects inherit, so a
    // bare table lookup would find something.
    for (const value of ['Green', 'constructor', null, 7]) {
        expect(resolveUserMessageBubbleColor(value, false).background).toBe('#E8F2FF');
        expect(getNextUserMessageBubbleColor(value)).toBe('green');
    }
    // Sand is last in the list, so the next one wraps round to the first.
    expect(getNextUserMessageBubbleColor('sand')).toBe('gray');
});

it('thins the colours for glass', () => {
    expect(resolveUserMessageBubbleGlassColor('gray', true)).toEqual({
        background: 'rgba(44, 44, 46, 0.34)',
        border: 'rgba(255, 255, 255, 0.18)',
        tint: 'rgba(142, 142, 147, 0.08)',
    });
    expect(resolveUserMessageBubbleGlassColor('blue', false)).toEqual({
        background: 'rgba(232, 242, 255, 0.54)',
        border: 'rgba(156, 201, 255, 0.7)',
        tint: 'rgba(10, 132, 255, 0.14)',
    });
});
