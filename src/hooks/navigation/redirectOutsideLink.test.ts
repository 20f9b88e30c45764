/*
 * Covers what becomes of a link from outside: home for a pairing code or a broken path, otherwise
 * the link itself, minus any `autoSubmit`.
 */
import { expect, it, vi } from 'vitest';
import { Modal } from '@/modal/Modal';
import { redirectOutsideLink } from './redirectOutsideLink';

it('leads another phone’s link home, with a word on where to scan it', () => {
    const alert = vi.spyOn(Modal, 'alert').mockReturnValue();
    expect(redirectOutsideLink('jorvi://terminal?AbC')).toBe('jorvi://terminal?AbC');
    expect(alert).not.toHaveBeenCalled();
    expect(redirectOutsideLink('jorvi:///account?AbC')).toBe('/');
    expect(alert).toHaveBeenCalledWith('Link New Device', expect.stringContaining('Settings › Account'));
});

// Only the part before the first `?` is checked, so an emoji that leads home from the path passes
// in a query.
it.each([
    ['jorvi://session/😀', '/'],
    ['jorvi://machine/%F0%9F%98%80/info', '/'],
    ['jorvi://session/s1/file?path=%F0%9F%98%80.md', 'jorvi://session/s1/file?path=%F0%9F%98%80.md'],
])('keeps a link from ending the app: %s', (link, target) => expect(redirectOutsideLink(link)).toBe(target));

// `%53` decodes to `S`, so that name counts too. As a value or within a longer name, the word
// stays.
it.each([
    ['jorvi:///new?autoSubmit=1', 'jorvi:///new'],
    ['/new?x=1&auto%53ubmit=1&y=a?b', '/new?x=1&y=a?b'],
    ['jorvi://elsewhere?autoSubmit', 'jorvi://elsewhere'],
    ['/session/s1/file?path=%20autoSubmit&autoSubmitted=1', '/session/s1/file?path=%20autoSubmit&autoSubmitted=1'],
])('keeps a link from starting a session: %s', (link, target) => expect(redirectOutsideLink(link)).toBe(target));
