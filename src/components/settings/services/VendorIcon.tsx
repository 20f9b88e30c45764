/*
 * Draws the icon of a vendor: a row icon for `gemini`, else a harness mark in the text colour,
 * with 'claude' for whatever is not `openai`.
 */
import { useUnistyles } from 'react-native-unistyles';
import { HarnessMark } from '@/components/kit/marks/HarnessMark';
import { RowIcon } from '../RowIcon';
import type { Vendor } from './vendors';

export function VendorIcon({ vendor }: { vendor: Vendor }) {
    const { colors } = useUnistyles().theme;
    if (vendor === 'gemini') return <RowIcon name="sparkles" />;
    return (
        <HarnessMark harness={vendor === 'openai' ? 'codex' : 'claude'} width={24} height={24} color={colors.text} />
    );
}
