import { isKezMetadata, isKezMetadataV1, type MaybeMetadata } from './kezMetadata';

// For other harnesses these functions answer yes, so callers need not ask which harness they deal with.

/** `method` is a name of the session's encrypted calls. */
export function kezHasRpcMethod(metadata: MaybeMetadata, method: string): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.rpcMethods.includes(method) === true;
}

export function kezCanReadFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.read === true && kezHasRpcMethod(metadata, 'readFile');
}

export function kezCanBrowseFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.browse === true && kezCanReadFiles(metadata);
}

export function kezCanSearchFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.search === true && kezHasRpcMethod(metadata, 'ripgrep');
}

export function kezCanWriteFiles(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.files.write === true && kezHasRpcMethod(metadata, 'writeFile');
}

export function kezCanAbort(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.abort === true && kezHasRpcMethod(metadata, 'abort');
}

export function kezCanUseShell(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.capabilities?.shell === true && kezHasRpcMethod(metadata, 'bash');
}

export function kezCanUseAttachments(metadata: MaybeMetadata): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.attachments.enabled === true;
}

export function isKezModelSelectionEnabled(metadata: MaybeMetadata): boolean {
    if (!isKezMetadataV1(metadata)) return true;
    return metadata.session?.modelLocked !== true && metadata.capabilities?.modelSelection !== false;
}

export function isKezPermissionSelectionEnabled(metadata: MaybeMetadata): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.permissionModeSelection !== false;
}

export function isKezReasoningSelectionEnabled(metadata: MaybeMetadata): boolean {
    return !isKezMetadataV1(metadata) || metadata.capabilities?.reasoningSelection !== false;
}

/** Whether the harness confirms each message. The only question here that is answered with no for other harnesses. */
export function kezSendsMessageReceipts(metadata: MaybeMetadata): boolean {
    return isKezMetadataV1(metadata) && metadata.capabilities?.messageReceipts === true;
}

/** Whether the session shows as one that a phone or a terminal controls in turn, as all but Kez sessions do. */
export function usesControlledSessionUi(metadata: MaybeMetadata): boolean {
    return !isKezMetadata(metadata);
}
