import type { ReloadApp } from './appReload.types';

/** The phone starts at its first screen, and so does the page. */
export const reloadApp: ReloadApp = async () => window.location.replace('/');
