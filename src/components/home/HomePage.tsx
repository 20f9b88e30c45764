import { PlainPage } from '@/components/shell/PlainPage';

export function HomePage() {
    return <PlainPage title="index" />;
}
