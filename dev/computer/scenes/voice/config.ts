/*
 * Sets the state of the voice configuration. Busy only raises a flag and leaves the plan that was
 * adopted before; any other choice lowers the flag and adopts the plan of that name.
 */
import { CONFIG_PLANS } from '../../facilities/voiceConfig';
import { choice, type Scene } from '../scene';

export const config: Scene = {
    name: 'config',
    usage: 'local|cloud|env|broken|busy',
    help: 'Settings for spoken results: key missing, configured, from the environment, wrongly told, not to be changed now',
    run: async (computer, [given]) => {
        const plan = choice(given, [...CONFIG_PLANS, 'busy']);
        computer.config.busy = plan === 'busy';
        if (plan !== 'busy') computer.config.adopt(plan);
        return `The configuration is "${plan}"`;
    },
};
