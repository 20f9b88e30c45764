import { PlainPage } from '@/components/shell/PlainPage';

export function EditArtifact(_: { id: string }) {
    return <PlainPage title="artifacts/edit/[id]" />;
}
