import { BlurTargetView, BlurView } from 'expo-blur';
import { createContext, type ReactNode, type RefObject, use, useRef } from 'react';
import type { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { liveBlur } from '@/platform/screen/liveBlur';

const StageContext = createContext<RefObject<View | null> | undefined>(undefined);

/**
 * Lets what is in `over` blur what is in `children`. The phone blurs only a view that is marked for it, and that view
 * must not hold the blur itself: so menus and dialogs stand beside the page and not in it.
 */
export function BlurStage({ children, over }: { children: ReactNode; over: ReactNode }) {
    const page = useRef<View>(null);
    return (
        <>
            <BlurTargetView ref={page} style={fill}>
                {children}
            </BlurTargetView>
            <StageContext value={page}>{over}</StageContext>
        </>
    );
}

interface BlurProps {
    intensity: number;
    material: 'regular' | 'ultraThin';
    /** Drawn instead where nothing can be blurred. */
    otherwise?: ReactNode;
}

/** Fills its parent with the blurred page under it, and takes no touches. */
export function Blur({ intensity, material, otherwise = null }: BlurProps) {
    const { dark } = useUnistyles().theme;
    const page = use(StageContext);
    if (!liveBlur.isAvailable || (liveBlur.needsStage && !page)) return otherwise;
    const name = material === 'regular' ? 'systemMaterial' : 'systemUltraThinMaterial';
    return (
        <BlurView
            blurTarget={page}
            blurMethod="dimezisBlurViewSdk31Plus"
            blurReductionFactor={2}
            tint={`${name}${dark ? 'Dark' : 'Light'}`}
            intensity={intensity}
            style={[StyleSheet.absoluteFill, untouchable]}
        />
    );
}

// Plain objects, because these views come from libraries that Unistyles does not handle.
const fill = { flex: 1 } as const;
const untouchable = { pointerEvents: 'none' } as const;
