/*
 * Checks how the relay's address is stored, validated and compared. Settings are written through
 * the public functions and read back, with the two key-value stores behind them: one that is
 * cleared at logout and one that outlives it. The address tables use plain strings, and what
 * matters in them are the near misses.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountStore, installationStore } from '@/platform/storage/keyValueStore';
import {
    getDefaultServerUrl,
    getLogServerUrl,
    getServerInfo,
    getServerUrl,
    isRelayOrigin,
    isUsingCustomServer,
    keepAccountServer,
    rewriteLoopbackHost,
    setLogServerUrl,
    setServerUrl,
    setUseCustomServerForVoice,
    shouldUseCustomServerForVoice,
    validateServerUrl,
} from './serverConfig';

// Clears only this store. A test that writes to `accountStore` has to empty it itself.
beforeEach(() => installationStore.clearAll());

it('a custom server holds at once, without blanks and trailing slashes, and outlives the wipe of a logout', () => {
    setServerUrl('  https://relay.home:8443/base// ');
    setUseCustomServerForVoice(true);
    setLogServerUrl('http://10.0.0.2:9000/');
    accountStore.clearAll();
    expect(getServerUrl()).toBe('https://relay.home:8443/base');
    expect(getServerInfo()).toEqual({ isCustom: true, hostname: 'relay.home', port: '8443' });
    expect(shouldUseCustomServerForVoice()).toBe(true);
    expect(getLogServerUrl()).toBe('http://10.0.0.2:9000');

    setServerUrl(null);
    setLogServerUrl(null);
    expect(getServerUrl()).toBe(getDefaultServerUrl());
    expect([isUsingCustomServer(), getServerInfo().isCustom, getServerInfo().port]).toEqual([false, false, '']);
    expect(shouldUseCustomServerForVoice()).toBe(false);
    expect(getLogServerUrl()).toBeNull();
    // The default address counts as the default even when typed with a trailing slash and a blank.
    setServerUrl(`${getDefaultServerUrl()}/ `);
    expect(isUsingCustomServer()).toBe(false);
});

it('fails where the address of the account is not kept, and needs no space for one that is', () => {
    keepAccountServer('https://relay.home');
    // Stands for a store that silently fails to write. Keeping the same address still succeeds
    // because it is already there, while another address has to throw.
    const write = vi.spyOn(accountStore, 'set').mockImplementation(() => {});
    keepAccountServer('https://relay.home');
    expect(() => keepAccountServer('https://other.home')).toThrow('Failed to keep');
    expect(getServerUrl()).toBe('https://relay.home');
    write.mockRestore();
    // Otherwise the kept address would remain for the tests that follow.
    accountStore.clearAll();
});

// `https:relay.example` is refused although the URL parser accepts it.
it.each([
    ['https://relay.example', true],
    [' http://192.168.1.5:3005/ ', true],
    ['http://[::1]:3005', true],
    ['relay.example', false],
    ['ftp://relay.example', false],
    ['https://', false],
    ['https:relay.example', false],
    ['https://relay.example:port', false],
    ['https://relay.example?x=1', false],
    ['', false],
])('validates %j as %s', (text, valid) => {
    expect(validateServerUrl(text).valid).toBe(valid);
});

describe('addresses that the relay hands out', () => {
    // Only the host is replaced. The port, or its absence, comes from the address handed out, and
    // the escaped signature stays as it is. `127.files.example` merely begins like a loopback
    // address. A server that is itself on loopback changes nothing.
    it.each([
        ['http://192.168.1.5:3005', 'http://localhost:9000/blob?sig=a%2Bb', 'http://192.168.1.5:9000/blob?sig=a%2Bb'],
        ['http://192.168.1.5:3005', 'http://127.0.0.1/blob', 'http://192.168.1.5/blob'],
        ['http://192.168.1.5:3005', 'https://127.files.example/blob', 'https://127.files.example/blob'],
        ['http://localhost:3005', 'http://127.0.0.1:9000/blob', 'http://127.0.0.1:9000/blob'],
        ['http://192.168.1.5:3005', 'not an address', 'not an address'],
    ])('with the server %s, %s becomes %s', (server, url, expected) => {
        setServerUrl(server);
        expect(rewriteLoopbackHost(url)).toBe(expected);
    });

    it.each([
        ['https://relay.example/blob/1', true],
        ['https://relay.example:443/blob/1', true],
        ['http://relay.example/blob/1', false],
        ['https://relay.example:8443/blob/1', false],
        ['https://relay.example.evil.net/blob/1', false],
        ['https://relay.example@evil.net/blob/1', false],
        ['nonsense', false],
    ])('%s is the relay itself: %s', (url, same) => {
        expect(isRelayOrigin(url, 'https://relay.example')).toBe(same);
    });
});
