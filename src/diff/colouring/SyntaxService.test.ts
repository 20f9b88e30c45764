/*
 * Drives the colouring queue on fake time and checks the order of jobs, the callers' deadline, the
 * limits, the cache and failures. Most tests use a played service that records in `ran` which jobs
 * were run. The last one puts the real worker wrapper on a scripted runtime to check what gets
 * logged.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { log } from '@/log';
import type { BackgroundAnswer } from '@/platform/app/backgroundRuntime.types';
import { type SyntaxInput, syntaxKey, withinSyntaxLimits } from './job';
import { type SyntaxHandle, SyntaxService } from './SyntaxService';
import { createSyntaxWorker, SyntaxWorkerUnavailableError } from './syntaxWorker';
import { inputOf, pass, playService } from './testing/playedService';

// The service picks jobs and ends waits on timers, so nothing moves until a test advances the
// clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const statuses = (handles: SyntaxHandle[]) => Promise.all(handles.map(async ({ promise }) => (await promise).status));

test('one job runs at a time: the most urgent, then the oldest; equal inputs once', async () => {
    const { service, ran } = playService(10);
    const handles = [...'abcde'].map((text) => service.request(inputOf(text)));
    // Joins the waiting job `d` and lifts it to priority 2. Since the pick waits for a timer, `d`
    // starts before `a`, which was requested first.
    handles.push(service.request(inputOf('d'), 2));
    await pass(5);
    // Five jobs for six requests: `d` runs, the other four wait.
    expect(service.getStats()).toMatchObject({ running: true, queued: 4 });
    handles[2]?.setPriority(2);
    handles[1]?.cancel();
    // Cancels only the first caller of `d`; the second still gets its colours. `b` on the line
    // before loses its sole caller before it starts, so it never runs.
    handles[3]?.cancel();
    await pass(100);
    handles.push(service.request(inputOf('a')));
    expect(ran.join('')).toBe('dcae');
    // First letters of the statuses, in request order: `h` for highlighted, `c` for cancelled.
    expect((await statuses(handles)).map((status) => status[0]).join('')).toBe('hchchhh');
    expect(service.getStats()).toMatchObject({ hits: 1, completed: 4, cancelled: 2, queued: 0, running: false });
});

test('callers wait a second; a job that has started is cached for the next, one that has not is dropped', async () => {
    const { service, ran, logged } = playService(1200);
    const handles = [...'ab'].map((text) => service.request(inputOf(text)));
    await pass(1000);
    expect(await statuses(handles)).toEqual(['timeout', 'timeout']);
    await pass(5000);
    expect(ran).toEqual(['a']);
    // The key is written out in full, so a change to the format that `syntaxKey` builds fails
    // here.
    expect(service.peek('[1,"bash",[{"text":"a","type":"ctx"}]]')?.status).toBe('highlighted');
    // `late-` marks a result that came when no caller was left: 1200 ms of work against a wait of
    // 1000.
    expect(logged.at(-1)).toBe('status=late-highlighted queue=0.0ms compute=1200.0ms total=1200.0ms lines=1');
});

test('a full queue turns new jobs away, but not the callers of a job in it', async () => {
    const { service } = playService(1);
    // 513 different inputs, one more than the queue holds, then input 0 again, which joins its
    // existing job.
    const handles = [...Array(513).keys(), 0].map((index) => service.request(inputOf(`${index}`)));
    await pass(999);
    expect(await statuses(handles.slice(-2))).toEqual(['cancelled', 'highlighted']);
    // A job turned away leaves nothing in the cache, so the same input can be requested again
    // later.
    expect(service.peek(syntaxKey(inputOf('512')))).toBeUndefined();
});

test('what is too large is never tried', async () => {
    const linesOf = (...lengths: number[]): SyntaxInput => ({
        language: 'c',
        lines: lengths.map((length) => ({ text: 'a'.repeat(length), type: 'add' })),
    });
    const full = Array(1999).fill(63);
    // 2000 lines of 63 characters just pass, and one more character is too many. A single line may
    // have 2000 characters. 2001 lines fail even when empty.
    const inputs = [
        linesOf(...full, 63),
        linesOf(...full, 64),
        linesOf(2000),
        linesOf(2001),
        linesOf(...Array(2001).fill(0)),
    ];
    expect(inputs.map(withinSyntaxLimits)).toEqual([true, false, true, false, false]);
    const { service } = playService(1);
    expect(await service.request(linesOf(2001)).promise).toEqual({ status: 'limited' });
    // The refusal is cached too, so asking again is answered from the cache.
    expect(service.peek(syntaxKey(linesOf(2001)))).toEqual({ status: 'limited' });
});

test('a failed job is remembered; a failed runtime ends all colouring', async () => {
    const { service, ran } = playService(1, (text) =>
        text === 'a' ? new Error() : text === 'c' && new SyntaxWorkerUnavailableError(),
    );
    const handles = [...'abcd'].map((text) => service.request(inputOf(text)));
    await pass(50);
    handles.push(service.request(inputOf('e')));
    // `c` brings the runtime down: `d`, still queued, and `e`, requested afterwards, fail without
    // being run.
    expect(await statuses(handles)).toEqual(['error', 'highlighted', 'error', 'error', 'error']);
    expect(ran.join('')).toBe('abc');
    // Only the ordinary failure of `a` is cached. Giving up stores nothing for `c`.
    expect([...'ac'].map((text) => service.peek(syntaxKey(inputOf(text))))).toEqual([{ status: 'error' }, undefined]);
});

test.each([
    ['the job threw', (answer) => answer(1, null, 'RangeError: too deep'), 'failed: RangeError: too deep'],
    ['the answer is no JSON', (answer) => answer(1, '{'), 'returned invalid JSON'],
    ['the answer has no runs', (answer) => answer(1, '{"status":"highlighted","runs":[1]}'), 'returned invalid JSON'],
    [
        'the runtime takes nothing',
        () => {
            throw new Error('no thread');
        },
        'unavailable: no thread',
    ],
] as [string, (answer: BackgroundAnswer) => void, string][])('the log says why when %s', async (_, post, reason) => {
    log.clear();
    // The scripted runtime answers, or throws, while `post` is still being called.
    const service = new SyntaxService(createSyntaxWorker((answer) => ({ post: () => post(answer) })));
    const handle = service.request(inputOf('a'));
    await pass(1);
    // Callers see the same outcome in each case; only the log tells the causes apart.
    expect(await handle.promise).toEqual({ status: 'error' });
    expect(log.getLogs()).toEqual([`Diff syntax worker ${reason}`]);
});
