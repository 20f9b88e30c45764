import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { addTestHook } from '../testHooks';
import type { SafeArea, UseSafeArea } from './safeArea.types';

const played = createStore<SafeArea>(() => ({ top: 0, bottom: 0 }));
addTestHook('setSafeArea', (edges: Partial<SafeArea>) => played.setState(edges));

/** A browser's page has no bars over it but those that a test plays. */
export const useSafeArea: UseSafeArea = () => useStore(played);
