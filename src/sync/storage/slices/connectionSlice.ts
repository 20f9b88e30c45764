import type { NativeUpdateStatus } from '../../records';
import { composerPush } from '../composerPush';
import type { StateAccess } from '../storageState';

export type SocketStatus = 'disconnected' | 'connecting' | 'connected' | 'error';

export interface ConnectionSlice {
    socketStatus: SocketStatus;
    socketLastConnectedAt: number | null;
    socketLastDisconnectedAt: number | null;
    /** There has been no connection for so long that the user should be told. Read this by `useIsLineDown`. */
    isLineDown: boolean;
    /**
     * True from when the app leaves the screen until, after its return, the store holds the sessions as the relay has
     * them. What comes meanwhile may be hours old.
     */
    isCatchingUp: boolean;
    /** The account's relay does not know the account's secret, and takes its owner for a new user. */
    isAccountUnknown: boolean;
    /** Local ids of the user's messages that have been waiting for the relay for a while. */
    lateMessages: ReadonlySet<string>;
    /** The first load of the sessions has ended. */
    isDataReady: boolean;
    nativeUpdateStatus: NativeUpdateStatus;

    setSocketStatus: (status: SocketStatus) => void;
    applyLineDown: (isLineDown: boolean) => void;
    applyCatchingUp: (isCatchingUp: boolean) => void;
    applyAccountUnknown: (isAccountUnknown: boolean) => void;
    applyLateMessages: (localIds: ReadonlySet<string>) => void;
    applyReady: () => void;
    applyNativeUpdateStatus: (status: NativeUpdateStatus) => void;
}

export function createConnectionSlice({ replace, change }: StateAccess): ConnectionSlice {
    return {
        socketStatus: 'disconnected',
        socketLastConnectedAt: null,
        socketLastDisconnectedAt: null,
        isLineDown: false,
        isCatchingUp: false,
        isAccountUnknown: false,
        lateMessages: new Set(),
        isDataReady: false,
        nativeUpdateStatus: null,

        setSocketStatus: (status) => {
            const now = Date.now();
            replace({
                socketStatus: status,
                ...(status === 'connected' && { socketLastConnectedAt: now }),
                ...((status === 'disconnected' || status === 'error') && { socketLastDisconnectedAt: now }),
            });
            if (status === 'connected') composerPush.flushAhead();
        },
        applyLineDown: (isLineDown) => change({ isLineDown }),
        applyCatchingUp: (isCatchingUp) => change({ isCatchingUp }),
        applyAccountUnknown: (isAccountUnknown) => change({ isAccountUnknown }),
        applyLateMessages: (lateMessages) => change({ lateMessages }),
        applyReady: () => change({ isDataReady: true }),
        applyNativeUpdateStatus: (status) => change({ nativeUpdateStatus: status }),
    };
}
