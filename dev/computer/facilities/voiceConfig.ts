import type { ConfigReport, ConfigSetItem, ConfigSetResponse } from '@/wire/machineConfig';

export const CONFIG_PLANS = ['local', 'cloud', 'env', 'broken'] as const;
export type ConfigPlan = (typeof CONFIG_PLANS)[number];

const PROVIDER = 'voice.tts.provider';
const TOKEN = 'voice.tts.doubao.token';
const PROVIDERS = ['local', 'cloud.doubao'];

/**
 * The computer's settings for spoken results. A real computer never reports the cloud key; this one does not even keep
 * it.
 */
export class VoiceConfig {
    busy = false;
    private provider = 'local';
    private inFile = false;
    private inEnvironment = false;
    private broken = false;

    adopt(plan: ConfigPlan): void {
        this.provider = plan === 'local' ? 'local' : 'cloud.doubao';
        this.inFile = plan === 'cloud';
        this.inEnvironment = plan === 'env';
        this.broken = plan === 'broken';
    }

    report(): ConfigReport {
        const configured = this.inEnvironment || this.inFile;
        return {
            items: [
                {
                    key: PROVIDER,
                    value: this.provider,
                    choices: PROVIDERS,
                    label: 'Engine',
                    status: this.broken ? 'error' : 'ok',
                },
                {
                    key: TOKEN,
                    value: configured ? 'configured' : 'missing',
                    secret: true,
                    label: 'Cloud key',
                    status: configured || this.provider === 'local' ? 'ok' : 'needs_key',
                    // A key in the environment takes precedence over one in the file.
                    ...(configured && { active_source: this.inEnvironment ? 'env' : 'file' }),
                    // Wrong on purpose: a secret must not offer choices, so clients drop this item.
                    ...(this.broken && { choices: PROVIDERS }),
                },
            ],
        };
    }

    /** Makes either all of the changes or none. */
    change(items: ConfigSetItem[]): ConfigSetResponse {
        if (this.busy) return { executed: false, code: 'AGENT_BUSY', message: 'An agent is speaking' };
        const wrong = items.find(({ key, value, secret }) =>
            key === PROVIDER ? !PROVIDERS.includes(value) : key !== TOKEN || !secret,
        );
        if (wrong) return { executed: false, code: 'CONFIG_INVALID', message: `Not accepted: ${wrong.key}` };
        for (const { key, value } of items) {
            if (key === PROVIDER) this.provider = value;
            else this.inFile = value !== '';
        }
        return { executed: true, report: this.report() };
    }
}
