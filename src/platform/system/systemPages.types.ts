/**
 * Shows a page of the system's settings. Rejects on a phone without that page, else resolves when the person is back.
 */
export type OpenSystemPage = (
    action: 'IGNORE_BATTERY_OPTIMIZATION_SETTINGS' | 'APPLICATION_DETAILS_SETTINGS',
    data?: string,
) => Promise<void>;
