import type { SocketStatus } from '@/sync/storage/slices/connectionSlice';

/** The header has room for one line below the title, and a subtitle comes first. */
export function shouldShowHomeConnectionStatus(status: SocketStatus, hasSubtitle = false): boolean {
    return status !== 'connected' && !hasSubtitle;
}
