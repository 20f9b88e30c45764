import { RestoreBySecretKey } from '@/components/onboarding/RestoreBySecretKey';

export default function Restore() {
    return <RestoreBySecretKey />;
}
