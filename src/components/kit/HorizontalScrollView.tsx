import { ScrollView, type ScrollViewProps } from 'react-native';

/** Scrolls sideways what is wider than the screen, also inside a list that scrolls up and down. */
export function HorizontalScrollView(props: ScrollViewProps & { ref?: React.Ref<ScrollView> }) {
    return <ScrollView showsHorizontalScrollIndicator nestedScrollEnabled {...props} horizontal />;
}
