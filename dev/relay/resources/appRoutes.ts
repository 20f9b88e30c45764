/*
 * Answers a greeting, a version check and a log upload, all without a token. State stays outside:
 * `updateUrl` supplies the address of an update and `log` receives the phone's lines, both passed
 * in when the list is built.
 */
import { z } from 'zod';
import { openRoute, type Route } from '../http/route';

/** What the relay tells every app that starts, and what apps tell their log server. */
export function appRoutes(updateUrl: () => string | null, log: (line: string) => void): Route[] {
    return [
        openRoute({
            method: 'GET',
            path: '/',
            namesClient: false,
            answer: () => ({ reply: { type: 'text/plain; charset=utf-8', body: 'Welcome to Ombrix Server!' } }),
        }),
        openRoute({
            method: 'POST',
            path: '/v1/version',
            body: z.object({ platform: z.literal('android'), version: z.string(), app_id: z.string() }),
            answer: () => {
                // Asked at each request, so a changed address reaches the next app that checks.
                // Null means no update is required, and the answer then has no `update_url`.
                const url = updateUrl();
                return url === null ? { update_required: false } : { update_required: true, update_url: url };
            },
        }),
        openRoute({
            method: 'POST',
            path: '/logs',
            namesClient: false,
            body: z.object({
                timestamp: z.iso.datetime(),
                level: z.string(),
                message: z.string(),
                source: z.literal('mobile'),
                platform: z.literal('android'),
            }),
            answer: ({ body }) => {
                // Only level and message are passed on; the timestamp is checked but dropped.
                log(`phone ${body.level}: ${body.message}`);
                return {};
            },
        }),
    ];
}
