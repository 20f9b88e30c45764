/*
 * Serves the files of the web build over HTTP on a free local port, and returns the address
 * together with a function that stops the server. Scripts are rewritten when they are first asked
 * for, so that they talk to the given relay, while other files go out as they are on disk.
 */
import { existsSync, readFileSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize, resolve } from 'node:path';
import buildValues from '@/constants/build.json';

export const webBuild = resolve('node_modules', '.cache', 'ombrix', 'web');

const TYPES: Record<string, string> = {
    '.html': 'text/html; charset=utf-8',
    '.js': 'text/javascript; charset=utf-8',
    '.json': 'application/json',
    '.png': 'image/png',
    '.jpg': 'image/jpeg',
    '.svg': 'image/svg+xml',
    '.ttf': 'font/ttf',
    '.wasm': 'application/wasm',
    '.ico': 'image/x-icon',
};

export interface ServedApp {
    url: string;
    close(): Promise<void>;
}

/** Serves the browser build. The given relay replaces its default relay, so that one build serves every flow. */
export async function serveApp(relayUrl: string): Promise<ServedApp> {
    // Belongs to this one server, so that two servers with different relays never share a
    // rewritten script.
    const scripts = new Map<string, Buffer>();
    const read = (file: string): Buffer => {
        if (extname(file) !== '.js') return readFileSync(file);
        let script = scripts.get(file);
        if (!script) {
            script = Buffer.from(readFileSync(file, 'utf8').replaceAll(buildValues.serverUrl, relayUrl));
            scripts.set(file, script);
        }
        return script;
    };
    const server = createServer((request, response) => {
        const path = normalize(decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname));
        let file = join(webBuild, path);
        // An address without a file of its own is a screen.
        if (!existsSync(file) || !statSync(file).isFile()) file = join(webBuild, 'index.html');
        // Looked up after the fallback, so that /session/abc goes out as text/html.
        response.setHeader('content-type', TYPES[extname(file)] ?? 'application/octet-stream');
        response.end(read(file));
    });
    // Port 0 lets the system choose a free port, which is known only once the server listens.
    await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
    return {
        url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
        close: () =>
            new Promise((done) => {
                // A browser keeps idle connections open, and close() calls back only when none is
                // left.
                server.closeAllConnections();
                server.close(() => done());
            }),
    };
}
