/*
 * Connects an account to GitHub, and disconnects it from GitHub or another service. Connecting
 * takes three steps: the signed-in app gets an address with a fresh ticket, a browser opens the
 * form there, and submitting it writes the GitHub profile. The ticket links the browser, which is
 * not signed in, to the account that asked. Disconnecting writes the profile directly and refuses
 * if there was nothing to disconnect.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { Account } from '../accountContext';
import { accountRoute, found, openRoute, type RawBody, Refusal, type Route } from '../http/route';

/**
 * Serves both as the route pattern and as the template for the address given to the app, so the
 * two cannot drift apart.
 */
const githubPath = '/connect/github/{ticket}';
const name = z.string().regex(/^[A-Za-z0-9-]{1,39}$/);

/** GitHub is played by a page of the relay: a person types a name there and agrees. */
export function serviceRoutes(): Route[] {
    // Tickets that wait for an answer, each with its account. The map belongs to one call of this
    // function, so its routes share it and another set of routes does not know the tickets.
    const asking = new Map<string, Account>();
    return [
        accountRoute({
            method: 'GET',
            path: '/v1/connect/github/params',
            answer: ({ account, origin }) => {
                const ticket = randomUUID();
                asking.set(ticket, account);
                return { url: `${origin}${githubPath.replace('{ticket}', ticket)}` };
            },
        }),
        openRoute({
            method: 'GET',
            path: githubPath,
            namesClient: false,
            answer: ({ params }) => {
                // Only checks the ticket and does not use it up, so the page can be reloaded. The
                // form has no action and therefore posts back to the same address, ticket
                // included.
                found(asking.get(params.ticket!), 'This page has expired');
                return page(
                    '<form method="post"><label>GitHub name <input name="login" value="ada" required></label> ' +
                        '<button>Connect to Ombrix</button></form>',
                );
            },
        }),
        openRoute<RawBody>({
            method: 'POST',
            path: githubPath,
            namesClient: false,
            rawBody: true,
            answer: ({ params, body }) => {
                const account = found(asking.get(params.ticket!), 'This page has expired');
                // The form arrives URL-encoded as raw bytes. A missing `login` gives null, which
                // fails the check just as a malformed name does.
                const login = name.safeParse(new URLSearchParams(body.bytes.toString()).get('login'));
                if (!login.success) {
                    throw new Refusal(400, 'This is not a GitHub name');
                }
                // The ticket is used up only after the name was accepted, so a mistyped name can
                // be corrected with the same one. A second submission after success finds the page
                // expired.
                asking.delete(params.ticket!);
                account.profile.write({
                    github: {
                        id: Number.parseInt(account.id.slice(0, 8), 16),
                        login: login.data,
                        name: login.data,
                        avatar_url: '',
                        bio: null,
                    },
                });
                return page('<p>Connected. You can go back to Ombrix.</p>');
            },
        }),
        accountRoute({
            method: 'DELETE',
            path: '/v1/connect/github',
            answer: ({ account }) => {
                if (account.profile.read().github === null) {
                    throw new Refusal(404, { error: 'GitHub is not connected' });
                }
                account.profile.write({ github: null });
                return { success: true };
            },
        }),
        accountRoute({
            method: 'DELETE',
            path: '/v1/connect/{service}',
            answer: ({ account, params }) => {
                const connected = account.profile.read().connectedServices;
                const connectedServices = connected.filter((service) => service !== params.service);
                // Equal lengths mean that the filter removed nothing, so the service was not
                // connected.
                if (connectedServices.length === connected.length) {
                    throw new Refusal(404, { error: 'This service is not connected' });
                }
                account.profile.write({ connectedServices });
                return { success: true };
            },
        }),
    ];
}

/**
 * Wraps markup in a small HTML document. The `body` is inserted as it stands, and both callers
 * pass fixed text.
 */
function page(body: string) {
    return {
        reply: {
            type: 'text/html; charset=utf-8',
            body: `<!doctype html><meta name="viewport" content="width=device-width"><title>Ombrix</title>${body}`,
        },
    };
}
