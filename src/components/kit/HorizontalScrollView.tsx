import { ScrollView, type ScrollViewProps } from 'react-native';

/** Scrolls sideways what is wider than the screen, also inside a list that scrolls up and down. */
export function HorizontalScrollView(props: ScrollViewProps & { ref?: React.Ref<ScrollView> }) {
    // `tabIndex`: from a keyboard a view can be scrolled only while it has the focus.
    return <ScrollView tabIndex={0} showsHorizontalScrollIndicator nestedScrollEnabled {...props} horizontal />;
}
