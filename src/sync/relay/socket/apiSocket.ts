import { storage } from '../../storage/storage';
import { SocketClient } from './socketClient';

/** Builds for tests can set a shorter time limit for calls that a computer does not answer. */
const callTimeoutMs = Number(process.env.EXPO_PUBLIC_OMBRIX_CALL_TIMEOUT_MS) || undefined;

/** The signed-in account's connection. It lives as long as the process. */
export const apiSocket = new SocketClient({
    ...(callTimeoutMs && { callTimeoutMs }),
    isVerbose: () => storage.getState().localSettings.verboseLogging,
});
