/*
 * Draws the small folder button used in both action rows, with a light haptic before each press is
 * passed on.
 */
import { hapticsLight } from '@/platform/input/haptics';
import { t } from '@/text/t';
import { SmallButton } from './SmallButton';

export function FileViewerButton({ onPress }: { onPress: () => void }) {
    const press = () => {
        hapticsLight();
        onPress();
    };
    return <SmallButton label={t('common.files')} icon="folder-outline" onPress={press} />;
}
