import { ownEntry } from '@/utils/values/ownEntry';
import type { Session } from '../records';
import { storage } from './storage';

/** The session as the store holds it now. The id may come from a link and be anything. */
export const sessionOf = (id: string): Session | undefined => ownEntry(storage.getState().sessions, id);
