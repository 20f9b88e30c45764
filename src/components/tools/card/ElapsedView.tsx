import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

const secondsSince = (start: number) => (start ? Math.max(0, Math.floor((Date.now() - start) / 1000)) : 0);

/** Whole seconds since a moment, updated every second. */
export function useElapsedTime(from: number | Date | null | undefined): number {
    const start = Number(from ?? 0);
    const [seconds, setSeconds] = useState(() => secondsSince(start));
    useEffect(() => {
        const count = () => setSeconds(secondsSince(start));
        count();
        const timer = setInterval(count, 1000);
        return () => clearInterval(timer);
    }, [start]);
    return seconds;
}

/** A view of its own, so that a tick redraws this text and not the card. */
export function ElapsedView({ from }: { from: number }) {
    return <Text style={styles.elapsed}>{`${useElapsedTime(from).toFixed(1)}s`}</Text>;
}

const styles = StyleSheet.create((theme) => ({
    elapsed: { ...Typography.mono(), fontSize: 13, color: theme.colors.textSecondary },
}));
