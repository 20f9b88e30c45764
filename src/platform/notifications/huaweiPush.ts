import type { HuaweiPush } from './huaweiPush.types';

interface HuaweiModule {
    HmsPushInstanceId: { getToken(scope: string): Promise<unknown> };
    HmsPushEvent: { onTokenReceived(listener: (payload: unknown) => void): { remove(): void } };
}

/** Loads the service when it is first needed. Rejects where it is not built in. */
export async function loadHuaweiPush(): Promise<HuaweiPush> {
    let module: HuaweiModule;
    try {
        // The bundler lets a module be missing only when it is required inside a try block.
        module = require('@hmscore/react-native-hms-push');
    } catch {
        throw new Error('not part of this build');
    }
    return {
        getToken: (scope) => module.HmsPushInstanceId.getToken(scope),
        onTokenReceived: (listener) => {
            const subscription = module.HmsPushEvent.onTokenReceived(listener);
            return () => subscription.remove();
        },
    };
}
