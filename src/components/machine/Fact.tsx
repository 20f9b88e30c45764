import { StyleSheet } from 'react-native-unistyles';
import { Item } from '@/components/kit/list/Item';
import { Typography } from '@/constants/Typography';

interface FactProps {
    title: string;
    /** Without a value there is no row. */
    value: string | null | undefined;
    /** For a value that people compare letter by letter, or type elsewhere. */
    isMono?: boolean;
    /** For a value that is too long to stand beside the title. */
    isLong?: boolean;
    /** Set by the group around the row. */
    showDivider?: boolean;
}

/** A row with one fact. Holding the row copies its value. */
export function Fact({ title, value, isMono = false, isLong = false, showDivider }: FactProps) {
    if (!value) return null;
    const style = isMono && styles.mono;
    return (
        <Item
            title={title}
            copy={value}
            showChevron={false}
            showDivider={showDivider}
            {...(isLong
                ? { subtitle: value, subtitleLines: 0, subtitleStyle: style }
                : { detail: value, detailStyle: style })}
        />
    );
}

const styles = StyleSheet.create({ mono: { ...Typography.mono(), fontSize: 14 } });
