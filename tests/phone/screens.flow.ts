/*
 * Starts the app without the shared stage and checks that its screens draw without faults: the
 * welcome, a screen opened by a link, and the screens found among the route files. The tests share
 * one variable for the phone, which is closed after each of them, so each must start its own.
 */
import { readdirSync } from 'node:fs';
import { afterEach, expect, test } from 'vitest';
import build from '@/constants/build.json';
import { type Phone, startPhone } from './phone';

const account = JSON.stringify({ token: 'e30.eyJzdWIiOiJhZGEifQ.x', secret: 'A'.repeat(43) });
const signedIn = { secrets: { auth_credentials: account } };

let phone: Phone;
afterEach(() => phone.close());

test('somebody new is welcomed', async () => {
    phone = await startPhone();
    // Crashes are polled along with the texts, so that a failure shows what broke the start.
    await expect.poll(() => [...phone.texts(), ...phone.crashes]).toContain('Connect my computer');
    expect(phone.faults()).toEqual([]);
});

test('a link that starts the app opens its screen above the home', async () => {
    phone = await startPhone({ ...signedIn, link: `${build.scheme}://settings/account` });
    await expect.poll(phone.texts).toEqual(expect.arrayContaining(['Sessions', 'Account']));
    expect(phone.faults()).toEqual([]);
});

test('every screen draws, and follows the theme', async () => {
    // The path is relative to the working directory, which must be the one that holds src.
    const files = readdirSync('src/routes/(app)', { recursive: true, encoding: 'utf8' });
    // A file like machine/[id].tsx becomes machine/[id] and is opened below as machine/s1. A
    // nested index.tsx takes the path of its folder.
    const screens = files
        .filter((file) => file.endsWith('.tsx') && file !== '_layout.tsx' && file !== 'index.tsx')
        .map((file) => file.replaceAll('\\', '/').replace(/(\/index)?\.tsx$/, ''));
    phone = await startPhone(signedIn);
    await expect.poll(phone.texts).toContain('Sessions');
    for (const screen of screens) {
        // The count from before the link tells a new drawing from what the last screen left.
        const before = phone.drawings();
        phone.openLink(`${build.scheme}:///${screen.replace(/\[\w+\]/g, 's1')}`);
        await expect.poll(phone.drawings, { message: screen }).not.toBe(before);
        await phone.rest();
        expect(phone.faults(), screen).toEqual([]);
    }
    phone.switchTo('dark');
    await expect.poll(() => phone.drawnIn('light')).toEqual([]);
});
