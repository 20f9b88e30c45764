import { BackHandler } from 'react-native';
import type { TakeBackButton } from './backButton.types';

export const takeBackButton: TakeBackButton = (onPress) => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
        onPress();
        return true;
    });
    return () => subscription.remove();
};
