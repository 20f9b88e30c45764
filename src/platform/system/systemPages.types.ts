/** Shows a page of the system's settings. Fails on a phone that has no such page; else it ends when the person is back. */
export type OpenSystemPage = (
    action: 'IGNORE_BATTERY_OPTIMIZATION_SETTINGS' | 'APPLICATION_DETAILS_SETTINGS',
    data?: string,
) => Promise<void>;
