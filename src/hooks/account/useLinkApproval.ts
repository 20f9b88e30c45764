import { useState } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { decodeBase64 } from '@/encryption/base64';
import type { AlertButton } from '@/modal/modalTypes';
import { tellFailure } from '@/modal/tellFailure';
import type { Credentials } from '@/sync/relay/credentials';
import { t } from '@/text/t';
import { summarizeError } from '@/utils/errors/errorSummary';
import { useScanQrCode } from './useScanQrCode';

interface LinkApproval {
    /** What the links begin with. The asker's public key follows. */
    prefix: string;
    /** Other links that people may scan by mistake. `explain` tells them what such a link is for. */
    mistaken?: { prefix: string; explain(link: string): void };
    /** Says what the camera is needed for. Shown if the app may not use it. */
    deniedMessage: string;
    approve(credentials: Credentials, publicKey: Uint8Array): Promise<void>;
    /** The text that the person reads if it did not work. */
    explain(error: unknown): string;
    onSuccess(): void;
    onError?(error: unknown): void;
}

/** Lets somebody who shows a link or its QR code into the account. Failures are told in a dialog. */
export function useLinkApproval(approval: LinkApproval) {
    const { prefix, mistaken, deniedMessage } = approval;
    const { credentials } = useAuth();
    const scanQrCode = useScanQrCode();
    const [isLoading, setLoading] = useState(false);

    const answer = async (link: string) => {
        const publicKey = decodeBase64(link.slice(prefix.length), 'base64url');
        if (!credentials) throw new Error('Nobody is signed in');
        await approval.approve(credentials, publicKey);
        approval.onSuccess();
        return true;
    };
    const fail = (error: unknown) => {
        console.log(summarizeError(error));
        tellFailure(approval.explain(error));
        approval.onError?.(error);
        return false;
    };

    /** Resolves to whether the asker was let into the account. */
    const processAuthUrl = async (link: string): Promise<boolean> => {
        if (!link.startsWith(prefix)) {
            tellFailure(t('modals.invalidAuthUrl'));
            return false;
        }
        setLoading(true);
        return answer(link)
            .catch(fail)
            .finally(() => setLoading(false));
    };
    const scan = async (otherWay?: AlertButton): Promise<void> => {
        const isMistaken = (text: string) => mistaken !== undefined && text.startsWith(mistaken.prefix);
        const filter = (text: string) => text.startsWith(prefix) || isMistaken(text);
        const link = await scanQrCode({ filter, deniedMessage, otherWay });
        if (!link) return;
        if (isMistaken(link)) mistaken?.explain(link);
        else await processAuthUrl(link);
    };
    return { processAuthUrl, scan, isLoading };
}
