import { BackHandler } from 'react-native';
import type { IsSecondEscape, TakeBackButton } from './backButton.types';

export const takeBackButton: TakeBackButton = (onPress) => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
        onPress();
        return true;
    });
    return () => subscription.remove();
};

/** A phone's text field does not tell of this key. */
export const isSecondEscape: IsSecondEscape = () => false;
