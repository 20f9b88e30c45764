/*
 * Times text lookups: one run makes 50,000 passes, each with a fixed text and one whose count
 * changes, which gives 100,000 lookups.
 */
import { t } from '@/text/t';
import { type Measurement, medianMilliseconds } from './measure';

export const measurements: Measurement[] = [
    {
        name: '100,000 texts looked up',
        limit: 50,
        unit: 'ms',
        measure: () =>
            medianMilliseconds(() => {
                for (let index = 0; index < 50_000; index++) {
                    t('agentInput.permissionMode.auto');
                    t('time.minutesAgo', { count: index });
                }
            }),
    },
];
