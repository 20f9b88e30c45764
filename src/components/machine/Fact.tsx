import { StyleSheet } from 'react-native-unistyles';
import { Item } from '@/components/kit/list/Item';
import { Typography } from '@/constants/Typography';

interface FactProps {
    title: string;
    /** Without one there is no row. */
    value: string | null | undefined;
    /** For what people compare letter by letter, or type elsewhere. */
    isMono?: boolean;
    /** Too long to stand beside the title. */
    isLong?: boolean;
    /** Set by the group around the row. */
    showDivider?: boolean;
}

/** One thing that is known. Who holds it has it on the clipboard. */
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
