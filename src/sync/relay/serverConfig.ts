import { build } from '@/constants/build';
import { accountStore, installationStore } from '@/platform/storage/keyValueStore';

const SERVER_URL_KEY = 'server-url';
const ACCOUNT_SERVER_KEY = 'account-server-url';
const VOICE_KEY = 'voice-over-custom-server';
const LOG_SERVER_URL_KEY = 'log-server-url';

interface ServerInfo {
    isCustom: boolean;
    hostname: string;
    /** Empty when the address names none. */
    port: string;
}

/**
 * The address of the account's relay, even if another one was chosen since the sign-in. Every caller appends a path
 * that begins with a slash.
 */
export function getServerUrl(): string {
    return accountStore.getString(ACCOUNT_SERVER_KEY) || getChosenServerUrl();
}

/** The address of the relay for the next sign-in. */
export function getChosenServerUrl(): string {
    return installationStore.getString(SERVER_URL_KEY) || getDefaultServerUrl();
}

/**
 * Stores the address of the relay that issued the account's token, until a logout wipes it. Throws if the address could
 * not be stored: no token may be kept on the device without it.
 */
export function keepAccountServer(server: string): void {
    const isKept = () => accountStore.getString(ACCOUNT_SERVER_KEY) === server;
    if (isKept()) return;
    accountStore.set(ACCOUNT_SERVER_KEY, server);
    if (!isKept()) throw new Error("Failed to keep the address of the account's relay");
}

export function getDefaultServerUrl(): string {
    return withoutTrailingSlash(build.serverUrl);
}

/** Chooses the relay for the next sign-in. Null and the address of the default relay both return to the default. */
export function setServerUrl(url: string | null): void {
    const chosen = url && normalizeServerUrl(url);
    store(SERVER_URL_KEY, chosen === getDefaultServerUrl() ? null : chosen);
    if (!isUsingCustomServer()) setUseCustomServerForVoice(false);
}

export function isUsingCustomServer(): boolean {
    return !!installationStore.getString(SERVER_URL_KEY);
}

export function getServerInfo(server = getServerUrl()): ServerInfo {
    const url = parse(server);
    return { isCustom: server !== getDefaultServerUrl(), hostname: url?.hostname ?? '', port: url?.port ?? '' };
}

/** Brings a typed address into a uniform spelling, to which a path can be appended. */
export function normalizeServerUrl(text: string): string {
    return withoutTrailingSlash(parse(text)?.href ?? text);
}

/** Only checks the form of a typed address. Gives no error text, because the screen has its own. */
export function validateServerUrl(text: string): { valid: boolean; error?: string } {
    // Paths are appended to the address, so nothing may follow its own path.
    return { valid: /^https?:\/\/[^/?#][^?#]*$/i.test(text.trim()) && parse(text) !== null };
}

/**
 * Replaces "localhost" in an address from the relay by the relay's own host: there it means the relay's machine and not
 * the phone.
 */
export function rewriteLoopbackHost(url: string): string {
    const target = parse(url);
    const server = parse(getServerUrl());
    if (!target || !server || !isLoopback(target.hostname) || isLoopback(server.hostname)) return url;
    target.hostname = server.hostname;
    return target.href;
}

/**
 * Whether the account's token may be sent to this address. Compares the origins: two addresses can begin alike and
 * belong to different hosts.
 */
export function isRelayOrigin(url: string, server: string = getServerUrl()): boolean {
    const origin = parse(url)?.origin;
    return !!origin && origin !== 'null' && origin === parse(server)?.origin;
}

export function shouldUseCustomServerForVoice(): boolean {
    return installationStore.getNumber(VOICE_KEY) === 1;
}

export function setUseCustomServerForVoice(use: boolean): void {
    installationStore.set(VOICE_KEY, use ? 1 : 0);
}

/** Where captured console lines are sent, if anywhere. */
export function getLogServerUrl(): string | null {
    return installationStore.getString(LOG_SERVER_URL_KEY) || null;
}

export function setLogServerUrl(url: string | null): void {
    store(LOG_SERVER_URL_KEY, url && withoutTrailingSlash(url));
}

function store(key: string, value: string | null): void {
    if (value) installationStore.set(key, value);
    else installationStore.delete(key);
}

function withoutTrailingSlash(url: string): string {
    return url.trim().replace(/\/+$/, '');
}

function parse(url: string): URL | null {
    try {
        return new URL(url.trim());
    } catch {
        return null;
    }
}

function isLoopback(hostname: string): boolean {
    return /^(localhost|\[::1\]|0\.0\.0\.0|127(\.\d+){3})$/.test(hostname);
}
