/*
 * Draws the avatar components next to each other in many combinations of props, so that a change
 * to one of them can be compared by eye. Two rows show the same ids in both drawn styles, first in
 * colour and then monochrome; three more step through the sizes with different badges. The last
 * row gathers single cases: pictures, square shapes, and image data or hashes that may not be
 * usable. Nothing here holds state, so the output follows from the constants alone.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Avatar } from '@/components/kit/avatar/Avatar';
import { AvatarBrutalist } from '@/components/kit/avatar/AvatarBrutalist';
import { AvatarGradient } from '@/components/kit/avatar/AvatarGradient';

/**
 * The ids must differ from each other, since each is also the React key of its avatar. The two
 * maps in a row make separate child arrays, so 'abc' may occur once in each without a clash.
 */
const ids = ['abc', 'atlas', 'birch', 'comet', 'delta', 'ember', 'fjord', 'grove', 'haven', 'inlet', 'jetty', 'karst'];
/**
 * Inline data, so the avatars that use it need no network.
 */
const picture =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAADAAAAAkAQMAAAD1iytJAAAABlBMVEWHzutWfUaclrwwAAAAY0lEQVR42rXMsQ2AMAxEUUcUlLBBGIMCiZXYgIyWURghZSJFOc52wQS48GtOX+SX25zLqfZDd4YxwZiRVrIg785BIopuTzTd3mgwoPAjSVAyIx8PW7zCiBGV6nS2DI1gWAR4Aar2TvfNt4D+AAAAAElFTkSuQmCC';

export function AvatarsSection() {
    return (
        <View style={styles.list}>
            {[false, true].map((monochrome) => (
                <Row key={String(monochrome)}>
                    {ids.map((id) => (
                        <AvatarBrutalist key={id} id={id} size={48} monochrome={monochrome} />
                    ))}
                    {ids.map((id) => (
                        <AvatarGradient key={id} id={id} monochrome={monochrome} />
                    ))}
                </Row>
            ))}
            {[28, 48, 60].map((size) => (
                <Row key={size}>
                    {['claude', 'codex', 'agy'].map((flavor) => (
                        <Avatar key={flavor} id={flavor} size={size} flavor={flavor} badgeLocation="sessionHeader" />
                    ))}
                    <Avatar id="kez" size={size} clientId="kez" badgeLocation="sessionHeader" />
                    <Avatar id="bot" size={size} bot />
                </Row>
            ))}
            <Row>
                <Avatar id="picture" imageUrl={picture} flavor="claude" badgeLocation="sessionHeader" />
                <Avatar id="picture" imageUrl={picture} square />
                <Avatar id="abc" square />
                <AvatarGradient id="abc" square />
                <Avatar id="bot" bot monochrome />
                <Avatar id="broken" imageUrl="data:image/png;base64,iVBORw0KGgo=" />
                <Avatar id="drawing" imageUrl="data:image/png;base64,PHN2Zy8+" />
                <Avatar id="malformed" imageUrl={picture} thumbhash="%%%" />
                <Avatar id="malformed" imageUrl="thumbhash:/%%%" />
            </Row>
        </View>
    );
}

/**
 * The children wrap, so a row of 24 avatars continues on further lines in a narrow window.
 */
const Row = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>;

const styles = StyleSheet.create({
    list: { gap: 16 },
    row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
});
