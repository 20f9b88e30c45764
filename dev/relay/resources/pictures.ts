/*
 * Answers requests for a full picture with a download address, made from the caller's origin and a
 * path that the blob store offers. Faults of kind 'transfer' can change the answer, either by
 * giving a wrong reference or by replacing the picture with a blob of a chosen size.
 */
import type { AccountCall } from '../http/route';
import { accountRoute, found, type Route } from '../http/route';

/** The full pictures of sessions and projects. The records themselves only carry small previews. */
export const pictureRoutes: Route[] = [
    accountRoute({
        method: 'POST',
        path: '/v1/sessions/{id}/avatar/request-download',
        answer: (call) => {
            const sessionId = call.params.id!;
            // Runs before any fault is looked for, so a session without a picture is refused
            // first.
            const { ref } = found(call.account.sessions.get(sessionId)?.avatar, 'This session has no picture');
            const wrongRef = call.faults.takeFitting('transfer', call.names, ({ change }) => change === 'wrongRef');
            return {
                ref: wrongRef === undefined ? ref : `${ref}-other`,
                downloadUrl: offer(call, call.account.sessions.picture(sessionId)),
            };
        },
    }),
    accountRoute({
        method: 'POST',
        path: '/v1/projects/{id}/avatar/request-download',
        answer: (call) => ({ downloadUrl: offer(call, call.account.projects.picture(call.params.id!)) }),
    }),
];

function offer({ account, origin, faults, names }: AccountCall<unknown>, picture: Uint8Array | undefined): string {
    // A fault that carries a size yields that many zero bytes, and the real picture is then not
    // needed. Without one, a missing picture is refused.
    const sized = faults.takeFitting('transfer', names, ({ change }) => typeof change === 'object')?.change;
    const blob = typeof sized === 'object' ? new Uint8Array(sized.size) : found(picture, 'No picture');
    return `${origin}${account.context.blobs.offerDownload(blob)}`;
}
