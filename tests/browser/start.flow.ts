import { afterAll, beforeAll, expect, it } from 'vitest';
import { openPhone } from './phone';
import { type ServedApp, serveApp } from './serveApp';

let app: ServedApp;
beforeAll(async () => {
    app = await serveApp('http://127.0.0.1:9');
});
afterAll(() => app.close());

it('starts without an error', async () => {
    const phone = await openPhone(app.url);
    await phone.page.getByText('Ombrix').first().waitFor();
    expect(phone.errors).toEqual([]);
    await phone.picture('start');
    await phone.close();
});
