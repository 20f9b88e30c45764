/*
 * Fills the account's usage with invented rows that go back from now, one for each model at every
 * step.
 */
import { count, type Scene } from '../scene';

const HOUR_MS = 60 * 60 * 1000;
const MODELS = [
    'claude-fable-5-1',
    'claude-opus-5',
    'claude-sonnet-5',
    'gpt-6-astra',
    'gpt-5.6-sol',
    'gemini-2.5-pro',
    'm-large',
];

export const usage: Scene = {
    name: 'usage',
    usage: '31|hours',
    help: 'Tokens and cost of so many days, or of each hour of today, with seven models',
    run: async ({ account, pace }, [given]) => {
        const isByHour = given === 'hours';
        // At 14:30 getHours() gives 14, so 15 steps reach back to 00:30, which is still today.
        const steps = isByHour ? new Date().getHours() + 1 : count(given, 31);
        const stepMs = isByHour ? HOUR_MS : 24 * HOUR_MS;
        const now = Date.now();
        for (let step = 0; step < steps; step++) {
            const rows = MODELS.map((model, index) => {
                const tokens = Math.floor(pace.random() * 900_000) + 1000;
                // Each later model costs one more per million tokens: 500,000 tokens cost 0.5 with
                // the first and 3.5 with the seventh.
                return { at: now - step * stepMs, model, tokens, cost: (tokens * (index + 1)) / 1_000_000 };
            });
            account.usage.add(...rows);
        }
        return `${steps} ${isByHour ? 'hours' : 'days'} with ${MODELS.length} models`;
    },
};
