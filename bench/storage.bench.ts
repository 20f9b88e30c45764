/*
 * Measures how the storage copes with a refreshed session list and with messages added to a long
 * transcript. The refresh figure also checks that unchanged rows stay the same objects. The
 * transcript figures start from 10,000 messages, and one counter numbers the messages of both, so
 * that no id comes twice.
 */
import type { SessionListViewItem } from '@/sync/storage/sessionList/sessionListViewData';
import { createStorage } from '@/sync/storage/storage';
import { sampleMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import type { NormalizedMessage } from '@/sync/transcript/messageTypes';
import { type Measurement, medianMilliseconds } from './measure';

const SESSIONS = 1000;
const FOLDERS = 100;
const CHANGED = 5;

/** A refreshed list as it comes from the relay: all records are new objects, but only a few have changed. */
function refresh(round: number) {
    // The first five sessions think in odd rounds and not in even ones, so two neighbouring rounds
    // differ in exactly these five. The sessions spread over 100 folders, ten in each.
    return Array.from({ length: SESSIONS }, (_, index) =>
        sampleSession({
            id: `session-${index}`,
            createdAt: index,
            thinking: index < CHANGED && round % 2 === 1,
            metadata: sampleMetadata({
                path: `/home/ada/folder-${index % FOLDERS}`,
                summary: { text: `Session ${index}`, updatedAt: 1 },
            }),
        }),
    );
}

function rowsOf(items: SessionListViewItem[] | null) {
    const workspaces = (items ?? []).flatMap((item) => (item.type === 'project' ? item.project.workspaces : []));
    // The set holds the row objects themselves, so a later lookup tests identity and not equal
    // content.
    return new Set(workspaces.flatMap((workspace) => workspace.sessions));
}

async function measureRefresh(): Promise<number> {
    const storage = createStorage();
    let round = 0;
    // Twelve lists match the 3 warm-ups and 9 timed runs of medianMilliseconds. With more runs,
    // the fallback would apply an empty list. They are made beforehand to keep their creation out
    // of the time.
    const rounds = Array.from({ length: 12 }, (_, index) => refresh(index));
    // Starts from an odd round, so that round 0 already changes five sessions.
    storage.getState().applySessions(refresh(1));
    const time = await medianMilliseconds(() => storage.getState().applySessions(rounds[round++] ?? []));

    const before = storage.getState();
    // After twelve runs the counter is 12 and round 11 was applied last. The even list 0 therefore
    // changes five sessions once more.
    storage.getState().applySessions(refresh(round % 2 === 0 ? 0 : 1));
    const known = rowsOf(before.sessionListViewData);
    const kept = [...rowsOf(storage.getState().sessionListViewData)].filter((row) => known.has(row));
    // Of 1,000 rows, 995 must be the same objects. More would mean that a change was missed, fewer
    // that untouched rows were rebuilt.
    if (kept.length !== SESSIONS - CHANGED) throw new Error(`${kept.length} rows are the same objects as before`);
    return time;
}

let records = 0;

function nextMessage(): NormalizedMessage {
    const text = { type: 'text' as const, text: 'word', uuid: 'u', parentUUID: null };
    // The counter goes up here and is read again below, so createdAt rises with the id.
    const id = `record-${++records}`;
    return { id, localId: null, createdAt: records, isSidechain: false, role: 'agent', content: [text] };
}

function createLongTranscript() {
    const storage = createStorage();
    // The sessions go in first, so that session-1 is there when its messages arrive.
    storage.getState().applySessions(refresh(0));
    for (let page = 0; page < 100; page++) {
        storage.getState().applyMessages('session-1', Array.from({ length: 100 }, nextMessage));
    }
    return storage;
}

/** How many times longer the last hundred of a thousand messages take than the second hundred. */
function measureGrowth(): number {
    const storage = createLongTranscript();
    const times = Array.from({ length: 1000 }, () => {
        const start = performance.now();
        storage.getState().applyMessages('session-1', [nextMessage()]);
        return performance.now() - start;
    });
    // Sorting in place is harmless here, because slice hands over copies. Index 50 is the upper of
    // the two middle values of a hundred.
    const median = (part: number[]) => part.sort((first, second) => first - second)[50] ?? 0;
    // The first hundred messages are left out as warm-up. Medians of 0.3 ms at the end and 0.2 ms
    // at the start would give 1.5.
    return median(times.slice(-100)) / median(times.slice(100, 200));
}

export const measurements: Measurement[] = [
    {
        name: `${SESSIONS} sessions refreshed, ${CHANGED} of them changed`,
        limit: 16,
        unit: 'ms',
        measure: measureRefresh,
    },
    {
        name: 'one message into a transcript of 10,000',
        limit: 5,
        unit: 'ms',
        measure: () => {
            // Built outside the timed work. The 3 warm-ups and 99 runs then add one message each,
            // so the transcript barely grows beyond 10,000.
            const storage = createLongTranscript();
            return medianMilliseconds(() => storage.getState().applyMessages('session-1', [nextMessage()]), 99);
        },
    },
    { name: 'the last of 1,000 such messages against the first', limit: 1.5, unit: 'x', measure: measureGrowth },
];
