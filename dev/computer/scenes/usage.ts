/*
 * Adds invented usage to the account, with one row for each model and day. Day 0 is now, and each
 * further day lies 24 hours earlier.
 */
import { count, type Scene } from './scene';

const DAY_MS = 24 * 60 * 60 * 1000;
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
    usage: '31',
    help: 'Tokens and cost of so many days, with seven models',
    run: async ({ account, pace }, [given]) => {
        const days = count(given, 31);
        const now = Date.now();
        for (let day = 0; day < days; day++) {
            const rows = MODELS.map((model, index) => {
                const tokens = Math.floor(pace.random() * 900_000) + 1000;
                // The price rises with the place in the list: 500,000 tokens cost 0.5 with the
                // first model and 3.5 with the seventh.
                return { at: now - day * DAY_MS, model, tokens, cost: (tokens * (index + 1)) / 1_000_000 };
            });
            account.usage.add(...rows);
        }
        return `${days} days with ${MODELS.length} models`;
    },
};
