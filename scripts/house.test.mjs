/*
 * Tables of cases hold the two checkers of house.mjs to their messages. breaches gets a path and
 * one line of source, breachesBetween a map of paths to sources; neither opens a file, so the
 * paths here need not exist. The rooms and doors are those of scripts/doors.mjs, so a change there
 * can turn a case. The expected texts are fragments that tell which rule spoke.
 */
import { expect, test } from 'vitest';
import { breaches, breachesBetween } from './house.mjs';

// A relative import is resolved before its room is looked up: '../../engine/engineContext' in
// sync/storage/slices becomes sync/engine/engineContext. A target without a room is named by its
// own path, as annex/a is. The case with empty source shows that a file whose own room is unknown
// is refused before its lines are read.
test.each([
    ['utils/a.ts', "import { t } from '@/text/t';", 'from utils to text'],
    ['modal/A.tsx', "import { useBriefly } from '../hooks/useBriefly';", 'from modal to hooks'],
    ['sync/storage/slices/a.ts', "import type { X } from '../../engine/engineContext';", 'to sync/engine'],
    ['sync/sessions/a.ts', "} from '../storage/storage';", 'from sync/sessions to sync/storage'],
    ['components/kit/A.tsx', "const B = await import('../home/HomeList');", 'to components'],
    ['routes/(app)/a.tsx', "import { sync } from '@/sync/sync';", 'from routes to sync/sync'],
    ['components/home/A.tsx', "import { row } from './testing/sampleRows';", 'testing folder'],
    ['components/home/A.tsx', "import * as Haptics from 'expo-haptics';", 'src/platform'],
    ['sync/ops/a.ts', "import { View } from 'react-native';", 'draws nothing'],
    ['sync/annex/a.ts', '', 'no entry'],
    ['hooks/a.ts', "import { a } from '@/annex/a';", 'to annex/a'],
    ['utils/a.ts', 'rows.toSorted(byName);', 'toSorted'],
    ['utils/a.ts', 'new Uint8Array(4).with(0, 1);', 'typed arrays'],
    ['utils/a.ts', 'signal.throwIfAborted();', 'throwIfAborted'],
    ['utils/a.ts', 'reject(options.signal?.reason);', 'signal.reason'],
    ['platform/a.ts', 'crypto.randomUUID();', 'global crypto'],
    ['utils/a.ts', 'new FinalizationRegistry(free);', 'FinalizationRegistry'],
    ['components/home/A.tsx', 'page: { paddingTop: rt.insets.top },', 'from the screen'],
    ['components/home/A.tsx', '<View aria-live="polite" style={styles.bar}>', 'nobody hears it'],
    ['components/home/A.tsx', '<Animated.View entering={FadeIn} exiting={FadeOut}>', 'over everything'],
    ['components/home/A.tsx', '<View renderToHardwareTextureAndroid style={styles.page}>', 'ends the app'],
    ['utils/a.ts', 'const letters = /[\\p{L}--a]/gv;', 'flag v'],
])('%s may not hold %s', (file, line, why) => {
    // The list must hold exactly one message, so a line that two rules catch fails as well.
    expect(breaches(file, line)).toEqual([expect.stringContaining(why)]);
});

// Here the place makes the difference: a test may import from a testing folder, and a .web file
// may use crypto because the phone's traps are not tried on it.
test.each([
    ['sync/engine/a.ts', "import { storage } from '../storage/storage';"],
    ['sync/storage/a.ts', "import { engineAccess } from '../engineAccess';"],
    ['text/a.ts', "import { loadSettings } from '@/sync/storage/persistence';"],
    ['sync/ops/a.test.ts', "import { played } from './testing/playedRelay';"],
    ['components/home/A.tsx', "import { Image } from 'expo-image';"],
    ['platform/a.web.ts', 'crypto.randomUUID();'],
])('%s may hold %s', (file, line) => {
    expect(breaches(file, line)).toEqual([]);
});

/**
 * Every file gets this source, so that the paths alone decide. It imports a package, without which
 * lacksTwin asks for no twin.
 */
const facility = "import { getCalendars } from 'expo-localization';";

// A row without a second entry expects no message, since `found` is then empty.
// Hooks/avatar.test.ts does not clash with Avatar.tsx, because only the last ending is cut off:
// "hooks/avatar.test" is not "hooks/avatar".
test.each([
    [['hooks/Avatar.tsx', 'hooks/avatar.ts'], 'hooks/avatar.ts: on a Mac'],
    [['hooks/avatar.tsx', 'hooks/avatar.ts'], 'the same module as hooks/avatar.tsx'],
    [['hooks/Avatar.tsx', 'hooks/avatar.test.ts', 'utils/avatar.ts']],
    [['platform/a/a.ts', 'platform/a/a.types.ts'], 'platform/a/a.ts: what imports a package here needs a browser twin'],
    [['platform/a/a.ts', 'platform/a/a.web.tsx', 'platform/a/a.test.ts']],
])('of %j is said: %s', (files, ...found) => {
    // The map keeps the order of the row, and the later of two clashing files gets the message.
    const held = new Map(files.map((file) => [file, facility]));
    expect(breachesBetween(held)).toEqual(found.map((line) => expect.stringContaining(line)));
});
