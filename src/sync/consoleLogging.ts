/*
 * Puts a wrapper around each console method at the start of the app. A wrapper looks at the shared
 * output switch on each call, so a later change of the switch takes effect without wrapping again.
 */
import { type LogLevel, log } from '@/log';
import { serializeForLogs } from '@/utils/errors/serializeForLogs';
import { loadAppConfig } from './appConfig';
import { getLogServerUrl } from './relay/serverConfig';
import { loadLocalSettings } from './storage/persistence';

/**
 * Copies the console's output into the app's log, which the user can share, and to the log server if there is one.
 * While output is off, only warnings and errors are printed and copied.
 */

const LEVELS = ['log', 'info', 'warn', 'error', 'debug'] as const satisfies LogLevel[];

let isStarted = false;
let isOutputEnabled = false;

/** Only the first call counts. */
export function initConsoleLogging(): void {
    if (isStarted) return;
    isStarted = true;
    const logServerUrl = getLogServerUrl();
    isOutputEnabled = readOutputEnabled();
    // Bound before the loop replaces `console.log`, so the closing line appears even while output
    // is off, and is neither kept nor sent.
    const print = console.log.bind(console);
    log.setConsoleCaptureEnabled(true);
    for (const level of LEVELS) console[level] = capture(level, console[level].bind(console), logServerUrl);
    print(`[ConsoleLogging] Initialized (output ${isOutputEnabled ? 'enabled' : 'suppressed'})`);
}

export function setConsoleOutputEnabled(enabled: boolean): void {
    isOutputEnabled = enabled;
}

function readOutputEnabled(): boolean {
    try {
        // The configuration is loaded only if the user's own setting is not on.
        return loadLocalSettings().consoleLoggingEnabled || loadAppConfig().consoleLoggingDefault === true;
    } catch {
        return false;
    }
}

function capture(level: LogLevel, print: (...values: unknown[]) => void, logServerUrl: string | null) {
    const isAlwaysHeard = level === 'warn' || level === 'error';
    return (...values: unknown[]) => {
        // Returns before the values are serialized, so suppressed output costs next to nothing.
        if (!isOutputEnabled && !isAlwaysHeard) return;
        print(...values);
        const message = values.map(serializeForLogs).join(' ');
        log.captureFormatted(level, message);
        if (logServerUrl) send(logServerUrl, level, message);
    };
}

function send(server: string, level: LogLevel, message: string): void {
    const line = { timestamp: new Date().toISOString(), level, message, source: 'mobile', platform: 'android' };
    fetch(`${server}/logs`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(line),
    }).catch(() => {});
}
