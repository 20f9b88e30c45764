import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { storage } from './storage';

/** What is known of a session at this moment. The id may be a link's. */
export const sessionOf = (id: string): Session | undefined => ownEntry(storage.getState().sessions, id);
