import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { Icon, type IconName } from './Icon';
import { Spinner } from './Spinner';
import { Text } from './Text';

interface PageNoticeProps {
    /** A large spinner in place of the icon. */
    isBusy?: boolean;
    icon?: IconName;
    /** Gives the icon the colour of a failure. */
    isFailure?: boolean;
    /** A drawing in place of an icon. */
    picture?: ReactNode;
    title?: string;
    text?: string;
    style?: StyleProp<ViewStyle>;
    /** Below the words. */
    children?: ReactNode;
}

/** What stands in the middle of a page that is loading, empty or has failed. */
export function PageNotice({ isBusy, icon, isFailure, picture, title, text, style, children }: PageNoticeProps) {
    return (
        <View style={[styles.page, style]}>
            {isBusy ? <Spinner size="large" style={styles.picture} /> : null}
            {icon && !isBusy ? (
                <Icon name={icon} size={64} style={[styles.picture, isFailure ? styles.failure : styles.calm]} />
            ) : null}
            {picture ? <View style={styles.picture}>{picture}</View> : null}
            {title ? <Text style={styles.title}>{title}</Text> : null}
            {text ? <Text style={styles.text}>{text}</Text> : null}
            {children}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 8, padding: 32 },
    picture: { marginBottom: 8 },
    calm: { color: theme.colors.textSecondary },
    failure: { color: theme.colors.textDestructive },
    title: { ...Typography.default('semiBold'), fontSize: 18, textAlign: 'center', color: theme.colors.text },
    text: { maxWidth: 420, fontSize: 16, lineHeight: 22, textAlign: 'center', color: theme.colors.textSecondary },
}));
