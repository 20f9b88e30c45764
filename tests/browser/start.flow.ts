import { expect, it } from 'vitest';
import { openPhone } from './support/phone';
import { openAppAlone } from './support/stage';

const app = await openAppAlone();

it('starts without an error', async () => {
    const phone = await openPhone(app.url);
    await phone.page.getByText('Ombrix').first().waitFor();
    expect(phone.errors).toEqual([]);
    await phone.picture('start');
    await phone.close();
});
