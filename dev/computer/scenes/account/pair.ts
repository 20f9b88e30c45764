/*
 * Opens a pairing request and returns its link as text and QR code. The chosen kind decides
 * whether the request is a legacy one, expires at once, or is answered on the spot by the
 * computer's current account.
 */
import { answerPairing, openPairing } from '../../pairing';
import { choice, type Scene } from '../scene';
import { drawQr } from './qr';

export const pair: Scene = {
    name: 'pair',
    usage: '[legacy|expired|answered]',
    help: 'Opens a pairing request and prints its link and QR code; the computer appears within 15 s',
    run: async (computer, [given]) => {
        const kind = choice(given, ['new', 'legacy', 'expired', 'answered']);
        const { link, expire, paired } = await openPairing(computer, { legacy: kind === 'legacy' });
        if (kind === 'expired') expire();
        if (kind === 'answered') {
            await answerPairing(computer, link);
            // Waits until the computer has joined, so a failure in opening the answer fails the
            // scene too. For the other kinds, `paired` is left to settle later.
            await paired;
        }
        return `${drawQr(link)}\n${link}`;
    },
};
