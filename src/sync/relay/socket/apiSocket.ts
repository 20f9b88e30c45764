import { storage } from '../../storage/storage';
import { SocketClient } from './socketClient';

/** A build for tests may wait less than a person would for a computer that never answers. */
const callTimeoutMs = Number(process.env.EXPO_PUBLIC_OMBRIX_CALL_TIMEOUT_MS) || undefined;

/** The signed-in account's connection. It lives as long as the process. */
export const apiSocket = new SocketClient({
    ...(callTimeoutMs && { callTimeoutMs }),
    isVerbose: () => storage.getState().localSettings.verboseLogging,
});
