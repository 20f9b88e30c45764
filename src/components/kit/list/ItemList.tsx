import { memo, type ReactNode, type Ref } from 'react';
import { ScrollView, type ScrollViewProps, type StyleProp, View, type ViewStyle } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';

interface ItemListProps extends ScrollViewProps {
    ref?: Ref<ScrollView>;
    /** Style of the content that scrolls. */
    containerStyle?: StyleProp<ViewStyle>;
}

/** A page that scrolls, with an `ItemGroup` for each group of rows. */
export const ItemList = memo(({ style, containerStyle, ...rest }: ItemListProps) => (
    <ScrollView {...rest} style={[styles.page, style]} contentContainerStyle={[styles.content, containerStyle]} />
));

interface ItemListStaticProps {
    children?: ReactNode;
    style?: StyleProp<ViewStyle>;
    containerStyle?: StyleProp<ViewStyle>;
}

/** The same page inside something that already scrolls. */
export const ItemListStatic = memo(({ children, style, containerStyle }: ItemListStaticProps) => (
    <View style={[styles.background, style]}>
        <View style={containerStyle}>{children}</View>
    </View>
));

const styles = StyleSheet.create((theme, rt) => ({
    background: { backgroundColor: theme.colors.groupped.background },
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    // The page reaches under the system's bar at the bottom; its last row does not.
    content: { paddingTop: 0, paddingBottom: 16 + rt.insets.bottom },
}));
