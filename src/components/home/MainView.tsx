import { PlainPage } from '@/components/shell/PlainPage';

/** The signed-in home. On a tablet it stands in the sidebar. */
export function MainView(_: { variant: 'phone' | 'sidebar' }) {
    return <PlainPage title="Sessions" />;
}
