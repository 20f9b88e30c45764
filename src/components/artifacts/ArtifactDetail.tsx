import { PlainPage } from '@/components/shell/PlainPage';

export function ArtifactDetail(_: { id: string }) {
    return <PlainPage title="artifacts/[id]" />;
}
