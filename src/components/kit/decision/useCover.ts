import { useLayoutEffect } from 'react';
import { fingers } from '@/utils/input/fingers';

/** For whatever lies over other controls: when it goes, they have only just come into sight. */
export function useCover(): void {
    useLayoutEffect(() => () => fingers.upheavals.note(), []);
}
