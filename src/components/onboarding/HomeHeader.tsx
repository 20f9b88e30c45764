/*
 * Builds the header for the time before a computer is linked: a centred title of up to two lines
 * and an optional button on the right. The signed-out home fills it with the name of a custom
 * server and a gear that leads to the server screen. Title and gear are exported on their own, so
 * other headers can use them too.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Header } from '@/components/kit/header/Header';
import { Icon } from '@/components/kit/Icon';
import { StartCutText } from '@/components/kit/StartCutText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useCustomServerName } from '@/hooks/account/useCustomServerName';
import { t } from '@/text/t';

interface TitleProps {
    title?: string;
    subtitle?: string;
}

/**
 * Each line is left out when its text is missing or empty, so a subtitle can stand alone, as it
 * does on the signed-out home.
 */
export function OnboardingTitle({ title, subtitle }: TitleProps) {
    return (
        <View style={styles.column}>
            {title ? (
                <Text role="heading" numberOfLines={1} style={styles.title}>
                    {title}
                </Text>
            ) : null}
            {subtitle ? (
                // The ends of an address, its host and its port, say the most.
                <StartCutText ellipsizeMode="middle" style={styles.subtitle}>
                    {subtitle}
                </StartCutText>
            ) : null}
        </View>
    );
}

/**
 * The header of the screens that show before the first computer is linked. The subtitle names the relay, unless it is
 * the usual one.
 */
export function OnboardingHeader({ headerRight, ...title }: TitleProps & { headerRight?: () => ReactNode }) {
    return (
        <Header
            title={<OnboardingTitle {...title} />}
            headerRight={headerRight}
            headerStyle={styles.header}
            headerShadowVisible={false}
            titleAlignment="center"
        />
    );
}

export function HomeHeaderNotAuth() {
    const router = useRouter();
    // When the hook gives no name, the subtitle is left out and the header shows only the gear.
    const server = useCustomServerName();
    return (
        <OnboardingHeader
            subtitle={server}
            headerRight={() => <GearButton label={t('server.title')} onPress={() => router.navigate('/server')} />}
        />
    );
}

/**
 * The icon has no text, so the label is what a screen reader speaks. The gear is 32 wide, and the
 * slop of 15 on each side makes it react over 62.
 */
export function GearButton({ label, onPress }: { label: string; onPress: () => void }) {
    return (
        <Pressable
            role="button"
            aria-label={label}
            hitSlop={15}
            style={({ pressed }) => [styles.gear, pressed && styles.pressed]}
            onPress={onPress}
        >
            <Icon name="settings-outline" size={24} style={styles.icon} />
        </Pressable>
    );
}

/**
 * `pointerEvents: 'none'` keeps the title from catching touches, and `maxWidth` makes long text
 * shorten instead of widening the column.
 */
const styles = StyleSheet.create((theme) => ({
    header: { backgroundColor: theme.colors.groupped.background },
    column: { maxWidth: '100%', alignItems: 'center', pointerEvents: 'none' },
    title: { ...Typography.default('semiBold'), fontSize: 17, lineHeight: 22, color: theme.colors.header.tint },
    subtitle: { fontSize: 12, lineHeight: 16, color: theme.colors.textSecondary },
    gear: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
    pressed: { opacity: 0.5 },
    icon: { color: theme.colors.header.tint },
}));
