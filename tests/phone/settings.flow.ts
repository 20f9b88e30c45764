/*
 * Walks one signed-in phone through the settings screens and checks that they draw the account's
 * data. The commands fill the account one after another before the phone starts, so the first
 * screen can already draw from it.
 */
import { expect, test } from 'vitest';
import { openPhoneStage } from './stage';

const { local, startSignedIn } = await openPhoneStage();
for (const line of ['profile picture', 'services', 'push-token', 'usage 31', 'setting experiments true']) {
    await local.command(line);
}

test('the settings draw what the account holds', async () => {
    const phone = await startSignedIn('/settings');
    await phone.shows('Ada Quill', 'Connected as @ada', 'View your API usage', '/ runtime', 'Commit 2');
    // Nothing is expected of this press itself, but the next wait fails if it has caused a fault.
    await phone.press('Allow auto-start');

    phone.open('/settings/account');
    await phone.press('Tap to reveal');
    await phone.shows('SECRET KEY', 'Google Gemini', 'Registered Tokens (1)', 'Other device or stale registration');

    phone.open('/settings/appearance');
    await phone.press('User Bubble Color');
    await phone.shows('Automatic (English)', 'Purple');
    await phone.press('Avatar Style');
    await phone.shows('Gradient');

    phone.open('/settings/agents');
    await phone.press('Default (GPT-5.6 Sol)');
    await phone.shows('online', 'Custom model…');

    phone.open('/settings/usage');
    await phone.press('Last 30 days');
    await phone.shows('By Model', '12 AM');
    // A bar's label begins with its day, like "Jan 5: ", or with "12 AM: ", and the chosen period
    // must give exactly 30 of them.
    expect(phone.labels().filter((label) => /^(\w{3} \d+|12 AM): /.test(label))).toHaveLength(30);

    phone.open('/settings/voice');
    await phone.press('Not configured');
    await phone.type('Paste your key', 'sk-1');
    await phone.press('OK');
    // The match heeds capitals, so the earlier "Not configured" cannot pass for "Configured".
    await phone.shows('On-device', 'Configured');
});
