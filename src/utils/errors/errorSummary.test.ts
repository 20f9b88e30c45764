import { expect, it } from 'vitest';
import { summarizeError } from './errorSummary';
import { HttpError } from './httpError';

it('leaves out everything that an error carries beside its message', () => {
    const request = { body: '{"challenge":"HUSH"}', headers: { Authorization: 'Bearer HUSH' } };
    const error = Object.assign(new HttpError('Failed to sign in: 500', 500, 'HUSH'), { request });
    expect(summarizeError(error)).toBe('HttpError: Failed to sign in: 500 (status 500)');
    expect(summarizeError('HUSH')).toBe('Unknown error');
});
