import { PlainPage } from '@/components/shell/PlainPage';

export function NewArtifact() {
    return <PlainPage title="artifacts/new" />;
}
