/*
 * Turns a kind, which may be missing, into a provider, and draws codex and claude as a
 * `HarnessMark` and the others as a glyph of the icon set.
 */
import { memo } from 'react';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { getProviderIconKind } from '@/sync/agents/kezStatus';
import { Icon } from '../Icon';
import { HarnessMark } from './HarnessMark';

const glyphs = { grok: 'flash-outline', kimi: 'moon-outline', generic: 'sparkles-outline' } as const;

/** The icon of the provider whose model is at work. */
export const ProviderIcon = memo(({ kind, size = 14 }: { kind?: string | null; size?: number }) => {
    const provider = getProviderIconKind(kind);
    return provider === 'codex' || provider === 'claude' ? (
        <ProviderMark provider={provider} size={size} />
    ) : (
        <Icon name={glyphs[provider]} size={size} style={styles.glyph} />
    );
});

/**
 * The mark takes its colour as a prop, so it is read from the theme here. Only codex shows it,
 * because claude's line has a colour of its own.
 */
function ProviderMark({ provider, size }: { provider: 'codex' | 'claude'; size: number }) {
    const { theme } = useUnistyles();
    return <HarnessMark harness={provider} width={size} height={size} color={theme.colors.textSecondary} />;
}

const styles = StyleSheet.create((theme) => ({ glyph: { color: theme.colors.textSecondary } }));
