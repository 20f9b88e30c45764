import { useState } from 'react';
import { RoundButton } from '@/components/kit/buttons/RoundButton';

/** Shows what a person sees of a screen that cannot be drawn. */
export function FailureSection() {
    const [isFailing, setFailing] = useState(false);
    if (isFailing) throw new Error('This screen was asked to fail');
    return <RoundButton title="Fail" display="inverted" onPress={() => setFailing(true)} />;
}
