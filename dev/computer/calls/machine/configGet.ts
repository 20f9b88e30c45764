/*
 * Answers with the report of the computer's shared `config`.
 */
import { ConfigGetParamsSchema } from '@/wire/machineConfig';
import { machineCall } from '../call';

export const configGet = machineCall('config-get', ConfigGetParamsSchema, ({ computer }) => computer.config.report());
