import { pair } from './pair';
import type { Scene } from './scene';
import { turn } from './turn';

/** Everything that the simulated computer can play. A new scene is a file beside this one and a line here. */
export const scenes: readonly Scene[] = [pair, turn];
