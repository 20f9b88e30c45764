/*
 * Hands the checked `items` to the computer's `config` and answers its result.
 */
import { ConfigSetParamsSchema } from '@/wire/machineConfig';
import { machineCall } from '../call';

export const configSet = machineCall('config-set', ConfigSetParamsSchema, ({ computer }, { items }) =>
    computer.config.change(items),
);
