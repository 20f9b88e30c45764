/*
 * Checks that a pairing link leads home with an alert, and a terminal link passes unchanged.
 */
import { expect, it, vi } from 'vitest';
import { Modal } from '@/modal/Modal';
import { redirectOutsideLink } from './redirectOutsideLink';

it('leads another phone’s link home, with a word on where to scan it', () => {
    const alert = vi.spyOn(Modal, 'alert').mockReturnValue();
    expect(redirectOutsideLink('jorvi://terminal?AbC')).toBe('jorvi://terminal?AbC');
    // Must come before the account link, because the spy keeps its calls.
    expect(alert).not.toHaveBeenCalled();
    expect(redirectOutsideLink('jorvi:///account?AbC')).toBe('/');
    expect(alert).toHaveBeenCalledWith('Link New Device', expect.stringContaining('Settings › Account'));
});
