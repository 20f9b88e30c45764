/*
 * Describes a session row together with its project name and a workspace name that may be null.
 */
import type { SessionRowData } from '@/sync/storage/sessionRowData';

export interface FlatSessionRowData {
    session: SessionRowData;
    projectName: string;
    workspaceName: string | null;
}
