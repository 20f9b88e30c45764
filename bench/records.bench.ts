/*
 * Times the checking of session metadata and agent state against their schemas. The records are
 * built once when the module loads, so the timed work is the parsing alone.
 */
import { AgentStateSchema } from '@/wire/agentState';
import { MetadataSchema } from '@/wire/metadata';
import { type Measurement, medianMilliseconds } from './measure';

/**
 * For example, names(3, 'tool') gives tool0, tool1 and tool2.
 */
const names = (count: number, name: string) => Array.from({ length: count }, (_, index) => `${name}${index}`);

const metadata = {
    path: '/home/ada/shop',
    host: 'desk',
    version: '1.2.3',
    summary: { text: 'Fix the login', updatedAt: 1 },
    machineId: 'm1',
    claudeSessionId: 'c1',
    tools: names(30, 'tool'),
    slashCommands: names(40, 'command'),
    homeDir: '/home/ada',
    flavor: 'claude',
    permissionMode: 'default',
};

const decision = { tool: 'Bash', arguments: { command: 'ls' }, createdAt: 1, completedAt: 2, status: 'approved' };
/**
 * The 2,000 entries differ in their keys, request0 to request1999, and share one decision object.
 */
const agentState = {
    completedRequests: Object.fromEntries(names(2000, 'request').map((id) => [id, decision])),
};

export const measurements: Measurement[] = [
    {
        name: 'metadata of 1,000 sessions checked',
        limit: 30,
        unit: 'ms',
        measure: () =>
            medianMilliseconds(() => {
                // One timed run covers the whole thousand, so the limit holds for 1,000 checks
                // together and not for one.
                for (let session = 0; session < 1000; session++) MetadataSchema.parse(metadata);
            }),
    },
    {
        name: 'agent state with 2,000 permissions checked',
        limit: 10,
        unit: 'ms',
        measure: () => medianMilliseconds(() => AgentStateSchema.parse(agentState)),
    },
];
