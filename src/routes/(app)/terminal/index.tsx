import { Terminal } from '@/components/onboarding/Terminal';

export default function TerminalScreen() {
    return <Terminal />;
}
