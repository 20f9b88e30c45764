/**
 * Holds the client identity and the catalog of provider, models and operating modes that the
 * records of Kez machines and sessions are built from. Both kinds of record spread `KEZ_CATALOG`
 * in whole, so a change here shows in both, and its keys become fields of the records.
 */
export const KEZ_CLIENT = { id: 'kez', name: 'Kez', version: '1.3.0' };

const ACME = { id: 'acme', kind: 'claude', name: 'Acme' };

/**
 * The id doubles as `code` and the name as `value`. The provider is given twice, as flat fields
 * and as an object, both from `ACME`, so the two forms cannot disagree.
 */
function model(id: string, name: string, contextWindow: number) {
    return {
        id,
        code: id,
        name,
        value: name,
        providerId: ACME.id,
        providerKind: ACME.kind,
        providerName: ACME.name,
        provider: ACME,
        contextWindow,
        serviceTiers: ['standard', 'fast'],
        thinkingLevels: ['low', 'medium', 'high'],
        defaultThinkingLevel: 'medium',
    };
}

/** What a Kez machine offers for new sessions, and each of its sessions for itself. */
export const KEZ_CATALOG = {
    providers: [ACME],
    models: [model('m-large', 'M Large', 200_000), model('m-small', 'M Small', 64_000)],
    operatingModes: [
        { code: 'auto', value: 'Auto', description: 'asks when unsure', kind: 'auto' },
        { code: 'read-only', value: 'Read only', description: 'no writes', kind: 'read-only' },
        { code: 'full', value: 'Full access', description: 'never asks', kind: 'full-access' },
    ],
};
