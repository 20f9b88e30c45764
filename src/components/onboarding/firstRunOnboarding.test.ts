/*
 * Tests the pure decisions behind the first steps: what an empty home shows, when the install step
 * appears, and when a tablet loses its sidebar. Each case passes plain facts and needs no store or
 * rendering.
 */
import { expect, it } from 'vitest';
import {
    type HomeEmptyState,
    resolveHomeEmptyState,
    shouldShowFirstRunInstall,
    shouldSuppressTabletShell,
} from './firstRunOnboarding';

const phone = { isWeb: false, isRunningOnMac: false };

// The rows follow the order of the checks. Visible sessions win even without a computer, and a
// missing computer wins over archived sessions. The third and fourth rows differ only in the
// online count, 0 against 1, which turns "offline" into "list".
it.each<[HomeEmptyState, visible: number, archived: boolean, computers: number, online: number]>([
    ['list', 2, false, 0, 0],
    ['link', 0, true, 0, 0],
    ['offline', 0, true, 2, 0],
    ['list', 0, true, 2, 1],
    ['no-sessions', 0, false, 2, 1],
])('an empty home shows %s', (state, visibleSessionCount, hasArchivedSessions, machineCount, onlineMachineCount) => {
    const home = { visibleSessionCount, hasArchivedSessions, machineCount, onlineMachineCount };
    expect(resolveHomeEmptyState(home)).toBe(state);
});

it('asks for a computer only when it is known that there is none', () => {
    // Every condition holds here, so each single change below shows that one failed condition is
    // enough for a no.
    const fresh = { ...phone, isAuthenticated: true, isDataReady: true, machineCount: 0, hasSessions: false };
    expect(shouldShowFirstRunInstall(fresh)).toBe(true);
    for (const change of [
        { isDataReady: false },
        { isAuthenticated: false },
        { machineCount: 1 },
        { hasSessions: true },
    ]) {
        expect(shouldShowFirstRunInstall({ ...fresh, ...change })).toBe(false);
    }
});

it('leaves the first steps of a tablet without a sidebar', () => {
    const tablet = {
        ...phone,
        isAuthenticated: true,
        isTablet: true,
        showInstallStep: false,
        isOnboardingRoute: false,
    };
    expect(shouldSuppressTabletShell(tablet)).toBe(false);
    expect(shouldSuppressTabletShell({ ...tablet, isOnboardingRoute: true })).toBe(true);
    expect(shouldSuppressTabletShell({ ...tablet, showInstallStep: true })).toBe(true);
    // On a phone the install step changes nothing, since isTablet is tested first.
    expect(shouldSuppressTabletShell({ ...tablet, showInstallStep: true, isTablet: false })).toBe(false);
});
