// The rules of the house that the linter cannot say briefly: the doors between rooms, and what the phone's engine lacks.
import { posix } from 'node:path';
import { doors, packageDoors } from './doors.mjs';

/** Code that passes the type check and every test in Node and Chromium, but fails on the phone. */
const phoneTraps = [
    [/\.toSorted\(/, 'the phone has no toSorted: sort a copy'],
    [/\b(?:Uint|Int|Float)\w+Array\b.*\)\.(?:toReversed|with)\(/, 'typed arrays have no toReversed or with there'],
    [/\.throwIfAborted\(/, 'the phone has no throwIfAborted: test signal.aborted'],
    [/[sS]ignal[?!]?\.reason\b/, 'signal.reason stays undefined on the phone'],
    [/(?<![\w.'/-])(?:globalThis\.)?crypto\.\w/, 'the phone has no global crypto: see platform/cryptography/random'],
    [/\bFinalizationRegistry\b/, 'the phone has no FinalizationRegistry'],
    [/[=(,:]\s*\/(?![/*])(?:\\.|[^/\\])+\/[dgimsy]*v[dgimsy]*\b(?![/'"`])/, 'the phone has no regex flag v'],
    [/\buseWindowDimensions\b/, "the phone misses a split screen's divider there: see useLayoutDimensions"],
    [/\binsets\.top\b/, "that counts from the screen's edge, half a screen too much below a split: see safeArea"],
    [/\baria-live=|\baccessibilityLiveRegion=/, 'the phone may drop that view, and nobody hears it: see LiveRegion'],
    [/\bentering=/, 'a view that leaves just as it has come may stay there, unseen, over everything: see useArrival'],
    [/\brenderToHardwareTextureAndroid\b/, "what is higher than the phone's textures ends the app"],
    [/\bnew RegExp\(.*,\s*'[dgimsy]*v[dgimsy]*'\)/, 'the phone has no regex flag v'],
];

const IMPORT = /(?:\bfrom |\bimport ?\(?|\brequire\()'([^'\n]+)'/g;
const roomNames = Object.keys(doors).sort((a, b) => b.length - a.length);

const isInside = (module, room) => module === room || module.startsWith(`${room}/`);
const roomOf = (module) => roomNames.find((room) => isInside(module, room));
const moduleOf = (file) => file.replace(/\.tsx?$/, '');
const isForTests = (path) => /\.test\.tsx?$|(^|\/)testing\//.test(path);

function whyShut(file, room, name) {
    if (!name.startsWith('.') && !name.startsWith('@/')) {
        return packageDoors.find((door) => door.name.test(name) && !door.rooms.includes(room))?.why;
    }
    const target = name.startsWith('@/') ? name.slice(2) : posix.join(posix.dirname(file), name);
    if (target.startsWith('../assets/')) return undefined;
    if (isForTests(target)) return 'only tests and benchmarks may import from a testing folder';
    const other = roomOf(target);
    if (other === room || doors[room].includes(other) || doors[room].includes(target)) return undefined;
    return `the door from ${room} to ${other ?? target} is shut (scripts/doors.mjs)`;
}

/** Lists what is wrong with one file, a line each. `file` is its path below src/. */
export function breaches(file, source) {
    if (isForTests(file)) return [];
    const room = roomOf(file.replace(/\.[^/]*$/, ''));
    if (!room) return [`${file}: its room has no entry in scripts/doors.mjs`];
    const runsOnPhone = !/\.web\.tsx?$/.test(file);
    return source.split('\n').flatMap((line, at) => {
        if (/^\s*(\/\/|\/?\*)/.test(line)) return [];
        const shut = [...line.matchAll(IMPORT)].map(([, name]) => whyShut(file, room, name));
        const traps = runsOnPhone ? phoneTraps.filter(([trap]) => trap.test(line)).map(([, why]) => why) : [];
        return [...shut, ...traps].filter(Boolean).map((why) => `${file}:${at + 1}: ${why}`);
    });
}

/** Modules that only the phone's half of another facility imports. They need no browser twin. */
const WITHOUT_TWIN = ['platform/notifications/notificationChannels'];

function lacksTwin(file, source, modules) {
    if (!file.startsWith('platform/') || isForTests(file) || /\.(web|types)\.tsx?$/.test(file)) return false;
    const module = moduleOf(file);
    const packages = [...source.matchAll(IMPORT)].filter(([, name]) => !/^(\.|@\/)/.test(name));
    return packages.length > 0 && !modules.has(`${module}.web`) && !WITHOUT_TWIN.includes(module);
}

/** Lists what is wrong with the files as a whole, a line each. `files` maps their paths below src/ to their sources. */
export function breachesBetween(files) {
    const modules = new Set([...files.keys()].map(moduleOf));
    const taken = new Map();
    return [...files].flatMap(([file, source]) => {
        const name = moduleOf(file).toLowerCase();
        const other = taken.get(name);
        taken.set(name, file);
        return [
            other && `${file}: on a Mac or on Windows this is the same module as ${other}`,
            lacksTwin(file, source, modules) && `${file}: what imports a package here needs a browser twin (.web)`,
        ].filter(Boolean);
    });
}
