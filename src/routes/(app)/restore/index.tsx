import { RestoreByCode } from '@/components/onboarding/RestoreByCode';

export default function Restore() {
    return <RestoreByCode />;
}
