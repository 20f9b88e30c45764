import { ScrollView, type ScrollViewProps } from 'react-native';

/** Scrolls sideways what is wider than the screen, also inside a list that scrolls up and down. */
export function HorizontalScrollView(props: ScrollViewProps & { ref?: React.Ref<ScrollView> }) {
    // A keyboard has no other way to what is out of view.
    return <ScrollView tabIndex={0} showsHorizontalScrollIndicator nestedScrollEnabled {...props} horizontal />;
}
