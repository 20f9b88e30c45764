import { Troubleshoot } from '@/components/home/Troubleshoot';

export default function TroubleshootScreen() {
    return <Troubleshoot />;
}
