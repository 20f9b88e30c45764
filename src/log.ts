/*
 * Keeps the last 5000 log lines in memory and tells listeners about each change. Lines come from
 * the app through `log` or `append`, or from a console capture through the two capture methods,
 * which put the level in front. All of them end in `append`, which trims the list and notifies.
 * The app shares the one instance `log`.
 */
import { serializeForLogs } from '@/utils/errors/serializeForLogs';

export const MAX_APP_LOG_ENTRIES = 5000;

export type LogLevel = 'log' | 'info' | 'warn' | 'error' | 'debug';

function withLevel(level: LogLevel, text: string): string {
    return level === 'log' ? text : `[${level}] ${text}`;
}

/** The app's recent diagnostics, kept in memory so that a person can hand them over. */
export class Logger {
    private logs: string[] = [];
    private readonly maxLogs = MAX_APP_LOG_ENTRIES;
    private listeners: (() => void)[] = [];
    private consoleCaptureEnabled = false;

    append(line: string): void {
        this.logs.push(line);
        // Lines come one at a time, so dropping a single one is enough to keep the limit.
        if (this.logs.length > this.maxLogs) this.logs.shift();
        this.notify();
    }

    formatValue(value: unknown): string {
        return serializeForLogs(value);
    }

    formatConsoleMessage(level: LogLevel, values: readonly unknown[]): string {
        return withLevel(level, values.map((value) => this.formatValue(value)).join('\n'));
    }

    setConsoleCaptureEnabled(enabled: boolean): void {
        // Only tells `log` to stop storing lines itself. Whoever captures the console has to pass
        // them on to this logger.
        this.consoleCaptureEnabled = enabled;
    }

    captureConsole(level: LogLevel, values: readonly unknown[]): void {
        this.append(this.formatConsoleMessage(level, values));
    }

    captureFormatted(level: LogLevel, text: string): void {
        this.append(withLevel(level, text));
    }

    /** While the console is captured the line comes back through `captureFormatted`, so it is not added twice. */
    log(line: string): void {
        if (!this.consoleCaptureEnabled) this.append(line);
        console.log(line);
    }

    getLogs(): string[] {
        // A copy, so that a caller who changes the array does not change the log.
        return [...this.logs];
    }

    clear(): void {
        this.logs = [];
        this.notify();
    }

    onChange(listener: () => void): () => void {
        // Builds a new array because `notify` may be walking the old one: a listener that is added
        // or removed during a round counts from the next round on.
        this.listeners = [...this.listeners, listener];
        let registered = true;
        return () => {
            // The same function may be registered more than once, so without this check a second
            // call would remove somebody else's registration.
            if (!registered) return;
            registered = false;
            const index = this.listeners.indexOf(listener);
            this.listeners = this.listeners.filter((_, position) => position !== index);
        };
    }

    getCount(): number {
        return this.logs.length;
    }

    getMaxLogs(): number {
        return this.maxLogs;
    }

    private notify(): void {
        for (const listener of this.listeners) listener();
    }
}

export const log = new Logger();
