/*
 * Replaces the profile's list of connected services with the named ones, or with three defaults if
 * no name is given.
 */
import type { Scene } from '../scene';

export const services: Scene = {
    name: 'services',
    usage: '[anthropic gemini openai …]|none',
    help: 'The vendors that the account is connected to; a phone learns of them when it next reads the profile',
    run: async ({ account }, given) => {
        const named = given.length > 0 ? given : ['anthropic', 'gemini', 'openai'];
        // Dropping the word `none` turns `none` alone into an empty list, which disconnects
        // everything.
        const connectedServices = named.filter((service) => service !== 'none');
        account.profile.write({ connectedServices });
        return `Connected: ${connectedServices.join(', ') || 'nothing'}`;
    },
};
