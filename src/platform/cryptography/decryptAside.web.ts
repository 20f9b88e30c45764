const PROGRAM = `
onmessage = ({ data: [parameters, key, box] }) =>
    crypto.subtle.decrypt(parameters, key, box).then((plain) => postMessage(plain, [plain]), () => postMessage(null));
postMessage('ready');`;

let address: string | undefined;

/** Null where the page may not have one. */
async function startWorker(): Promise<Worker | null> {
    try {
        address ??= URL.createObjectURL(new Blob([PROGRAM], { type: 'text/javascript' }));
        const worker = new Worker(address, { name: 'decrypt' });
        await nextMessage(worker);
        return worker;
    } catch {
        return null;
    }
}

function nextMessage(worker: Worker): Promise<unknown> {
    return new Promise((resolve, reject) => {
        worker.onmessage = ({ data }) => resolve(data);
        worker.onerror = reject;
    });
}

/**
 * A browser decrypts on the thread that asks, and copies the bytes several times: for megabytes the page would stand
 * still. This does it on a thread of its own, as the phone does. The box is handed over, and is empty afterwards.
 */
export async function decryptAside(
    parameters: AesGcmParams,
    key: CryptoKey,
    box: Uint8Array<ArrayBuffer>,
): Promise<ArrayBuffer> {
    const worker = await startWorker();
    if (!worker) return crypto.subtle.decrypt(parameters, key, box);
    try {
        worker.postMessage([parameters, key, box], [box.buffer]);
        const plain = await nextMessage(worker);
        if (plain instanceof ArrayBuffer) return plain;
        throw new Error('The bytes do not open');
    } finally {
        worker.terminate();
    }
}
