import { useShownSession } from '@/components/session/screen/useShownSession';
import { isKezMetadata } from '@/sync/agents/kezMetadata';
import { MissingChanges } from '../MissingChanges';
import { JorviAgentDiffView } from './JorviAgentDiffView';
import { LegacyAllFilesDiffView } from './LegacyAllFilesDiffView';

/** Kez compares its workspace itself. For any other session, git is asked through the session's shell. */
export function AllFilesDiffView(props: { sessionId: string; scrollToFile?: string }) {
    const metadata = useShownSession(props.sessionId)?.metadata;
    if (!metadata) return <MissingChanges sessionId={props.sessionId} kind="loading" />;
    if (isKezMetadata(metadata)) return <JorviAgentDiffView key={props.sessionId} {...props} metadata={metadata} />;
    return <LegacyAllFilesDiffView key={props.sessionId} {...props} />;
}
