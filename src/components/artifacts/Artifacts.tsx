import { PlainPage } from '@/components/shell/PlainPage';

export function Artifacts() {
    return <PlainPage title="artifacts" />;
}
