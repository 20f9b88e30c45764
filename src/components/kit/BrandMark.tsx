import { HarnessMark } from './avatar/HarnessMark';
import { BRAND_MARK } from './avatar/harnessBadge';

/** The product's mark, as high as its width wants it. */
export const BrandMark = ({ color, width }: { color: string; width: number }) => (
    <HarnessMark harness="kez" color={color} width={width} height={(width * BRAND_MARK.height) / BRAND_MARK.width} />
);
