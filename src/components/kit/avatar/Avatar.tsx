/*
 * Draws the picture of a person, session or bot. A usable picture address comes first, then the
 * chip for a bot, then a picture generated from the id in the style that the settings name. An
 * address that failed to load is remembered in state, so the next render falls through to the
 * other two. The photo and the generated picture can carry a small harness badge in a corner; the
 * chip returns before that step.
 */
import { Image } from 'expo-image';
import { memo, type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import type { StartableHarness } from '@/constants/harnesses';
import { useSetting } from '@/sync/storage/hooks/accountHooks';
import { isPictureAddress } from '@/utils/addresses/isPictureAddress';
import { thumbhashPlaceholder } from '@/utils/thumbhash';
import { Icon } from '../Icon';
import { HarnessMark } from '../marks/HarnessMark';
import { AvatarBrutalist } from './AvatarBrutalist';
import { AvatarGradient } from './AvatarGradient';
import { normalizeAvatarStyle } from './avatarStyle';
import { harnessBadgeSizes, resolveAvatarHarness } from './harnessBadge';

interface AvatarProps {
    /** What a generated picture is made from. */
    id: string;
    size?: number;
    imageUrl?: string | null;
    /** A compact picture that stands in while the real one loads. */
    thumbhash?: string | null;
    /** Draws a chip in place of the generated picture, for a bot's session. */
    bot?: boolean;
    flavor?: string | null;
    clientId?: string | null;
    /** Where the avatar stands. The settings say for each place whether it carries the harness's badge. */
    badgeLocation?: 'none' | 'sessionList' | 'sessionHeader';
    /** Draws the generated picture in grey. A photo keeps its colours. */
    monochrome?: boolean;
    square?: boolean;
}

const generated = { brutalist: AvatarBrutalist, gradient: AvatarGradient };

export const Avatar = memo((props: AvatarProps) => {
    const { id, size = 48, imageUrl, bot = false, badgeLocation = 'none', square = false } = props;
    const Generated = generated[normalizeAvatarStyle(useSetting('avatarStyle'))];
    // The setting is read first, so the hook runs on every render. With the operands swapped, a
    // true prop would skip it and change the order of hooks.
    const monochrome = useSetting('avatarMonochrome') || props.monochrome === true;
    // Both settings are read whatever the location is, since hooks must run in the same order each
    // time. The lookup by location comes after them.
    const badges = {
        none: false,
        sessionList: useSetting('showFlavorIcons'),
        sessionHeader: useSetting('showHarnessIconInSessionHeader'),
    };
    // Holds the address that failed, not a flag: when the picture is replaced, its new address
    // differs and is tried again.
    const [brokenUrl, setBrokenUrl] = useState<string>();

    let picture: ReactNode;
    if (imageUrl && imageUrl !== brokenUrl && isPictureAddress(imageUrl)) {
        picture = (
            <Image
                source={imageUrl}
                // The avatar stands beside a name. Without an empty label a browser reads out the picture's address.
                accessibilityLabel=""
                placeholder={thumbhashPlaceholder(props.thumbhash)}
                contentFit="cover"
                placeholderContentFit="cover"
                cachePolicy={imageUrl.startsWith('data:') ? 'memory' : 'disk'}
                // A list may reuse the view for another person.
                recyclingKey={id}
                onError={() => setBrokenUrl(imageUrl)}
                style={{ width: size, height: size, borderRadius: square ? 0 : size / 2 }}
            />
        );
    } else if (bot) {
        // A bot's chip stays round and leaves here without a badge, whatever square and
        // badgeLocation say.
        return <BotAvatar size={size} monochrome={monochrome} />;
    } else {
        picture = <Generated id={id} size={size} square={square} monochrome={monochrome} />;
    }

    // Undefined both when the place shows no badges and when no harness matches; the picture is
    // then returned without a wrapper.
    const harness = badges[badgeLocation] ? resolveAvatarHarness(props.flavor, props.clientId) : undefined;
    if (!harness) return picture;
    return (
        <View style={{ width: size, height: size }}>
            {picture}
            <HarnessBadge size={size} harness={harness} />
        </View>
    );
});

function BotAvatar({ size, monochrome }: { size: number; monochrome: boolean }) {
    return (
        <View style={[styles.bot, { width: size, height: size, borderRadius: size / 2 }]}>
            <Icon name="hardware-chip-outline" size={Math.round(size * 0.55)} style={monochrome && styles.faded} />
        </View>
    );
}

function HarnessBadge({ size, harness }: { size: number; harness: StartableHarness }) {
    const { theme } = useUnistyles();
    // A size of 48 gives claude a circle of 20 (48 * 0.42 = 20.16) and an icon of 16 (48 * 0.34 =
    // 16.32).
    const { circleSize, iconSize, iconHeight } = harnessBadgeSizes(size, harness);
    return (
        <View style={[styles.badge, { width: circleSize, height: circleSize, borderRadius: circleSize / 2 }]}>
            <HarnessMark harness={harness} width={iconSize} height={iconHeight} color={theme.colors.text} />
        </View>
    );
}

/**
 * The badge hangs 2 units over the corner, so a parent that clips its overflow would cut it.
 */
const styles = StyleSheet.create((theme) => ({
    bot: { alignItems: 'center', justifyContent: 'center', backgroundColor: theme.colors.surface },
    faded: { color: theme.colors.textSecondary },
    badge: {
        position: 'absolute',
        right: -2,
        bottom: -2,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: theme.colors.surface,
        shadowColor: theme.colors.shadow.color,
        shadowOffset: { width: 0, height: 1 },
        shadowOpacity: 0.2,
        shadowRadius: 2,
        elevation: 3,
    },
}));
