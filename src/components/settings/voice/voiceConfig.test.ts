import { expect, it } from 'vitest';
import { sampleMachine } from '@/sync/storage/testing/sampleRecords';
import { PROVIDER_KEY, parseConfigReport, TOKEN_KEY } from './configMessages';
import { createVoiceConfig } from './voiceConfig';

const machine = (id: string, activeAt: number, features = ['config'], active = true) =>
    sampleMachine({ id, active, activeAt, metadata: { ...sampleMachine().metadata!, features } });
const reportOf = (engine: string, key = {}) => ({
    items: [
        { key: PROVIDER_KEY, value: engine, status: 'ok' },
        { key: TOKEN_KEY, value: 'configured', secret: true, status: 'ok', ...key },
    ],
});
const newKey = { key: TOKEN_KEY, value: 'sk-1', secret: true };
const newEngine = { key: PROVIDER_KEY, value: 'local' };

/** Computers that answer when the test says so. */
function play() {
    const calls: { line: string; parameters: object; settle(answer: unknown): void }[] = [];
    const config = createVoiceConfig(
        (id, method, parameters) =>
            new Promise((resolve, reject) => {
                const settle = (answer: unknown) => (answer instanceof Error ? reject(answer) : resolve(answer));
                calls.push({ line: `${id} ${method}`, parameters, settle });
            }),
    );
    const answer = async (call: number, value: unknown) => {
        calls[call]!.settle(value);
        await new Promise((resolve) => setTimeout(resolve));
    };
    return { ...config, calls, answer, lines: () => calls.map(({ line }) => line), state: config.store.getState };
}

async function playReady() {
    const config = play();
    config.followMachines([machine('a', 1)]);
    await config.answer(0, reportOf('first'));
    return config;
}

it('keeps to one machine that can be configured, whichever gave the last sign of life', () => {
    const { followMachines, lines, state } = play();
    followMachines([machine('a', 9, ['config'], false)]);
    expect(state().phase).toBe('no-machine');
    followMachines([machine('kez', 9, [])]);
    expect(state().phase).toBe('legacy');
    followMachines([machine('kez', 9, []), machine('a', 1), machine('b', 2)]);
    followMachines([machine('kez', 12, []), machine('a', 11), machine('b', 2)]);
    expect(lines()).toEqual(['b config-get']);
    followMachines([machine('a', 11), machine('b', 2, ['config'], false)]);
    expect(lines()).toEqual(['b config-get', 'a config-get']);
});

it('a key that was typed for one computer does not go to the next', async () => {
    const { followMachines, answer, change, lines, state } = await playReady();
    followMachines([machine('b', 1)]);
    await answer(1, reportOf('second'));
    await change('a', newKey);
    expect([lines(), state().notice]).toEqual([['a config-get', 'b config-get'], 'setFailed']);
});

it('answers from before the latest refresh change nothing, but end the wait', async () => {
    const { refresh, change, answer, lines, state } = await playReady();
    void change('a', newEngine);
    void change('a', newKey);
    void refresh();
    void refresh();
    expect(lines()).toEqual(['a config-get', 'a config-set', 'a config-get', 'a config-get']);
    await answer(3, reportOf('newest'));
    await answer(2, new Error('Too late'));
    expect(state().busy).toBe(true);
    await answer(1, { executed: false, code: 'AGENT_BUSY' });
    expect(state()).toMatchObject({ phase: 'ready', busy: false, notice: null, report: reportOf('newest') });
});

const overruled = { executed: true, report: reportOf('second', { active_source: 'env' }) };

it.each([
    [newKey, overruled, 'envPriority', 'second'],
    [{ ...newKey, value: '' }, overruled, 'envPriority', 'second'],
    [newEngine, overruled, null, 'second'],
    [newKey, { executed: true, report: reportOf('second', { active_source: 'file' }) }, null, 'second'],
    [newKey, { executed: false, code: 'NEW_CODE', message: 'No' }, 'setFailed', 'first'],
    [newKey, { executed: true, report: { items: 7 } }, 'setFailed', 'first'],
    [newKey, new Error('The computer did not respond'), 'setFailed', 'first'],
])('the change %j, answered with %j', async (item, given, notice, engine) => {
    const { change, answer, calls, state } = await playReady();
    void change('a', item);
    await answer(1, given);
    expect(calls[1]?.parameters).toEqual({ msg_id: expect.stringMatching(/^[\w-]{36}$/), items: [item] });
    expect([state().notice, state().report?.items[0]?.value, state().busy]).toEqual([notice, engine, false]);
    expect(JSON.stringify(state())).not.toContain('sk-1');
});

it.each([[{ value: 'sk-leaked' }], [{ choices: [] }]])('a secret that is told with %j is dropped', (key) => {
    expect(parseConfigReport(reportOf('local', key))).toMatchObject({
        droppedSecret: true,
        report: { items: [{ key: PROVIDER_KEY }] },
    });
});
