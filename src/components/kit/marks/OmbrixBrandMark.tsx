import { brandMarkHeight } from './brandMark';
import { HarnessMark } from './HarnessMark';

/** The product's mark. Its height follows from its width. */
export const OmbrixBrandMark = ({ color, width }: { color: string; width: number }) => (
    <HarnessMark harness="kez" color={color} width={width} height={brandMarkHeight(width)} />
);
