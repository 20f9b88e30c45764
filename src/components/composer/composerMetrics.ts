/** Every length of the composer on a phone, in points. */

/** The space above and below the composer, in both layouts. */
export const COMPOSER_MARGIN = 8;

const WIDEST_PHONE_LAYOUT = 700;

/** The limit is not the width at which a tablet begins: a phone on its side gets the wide composer too. */
export const isPhoneComposer = (width: number): boolean => width <= WIDEST_PHONE_LAYOUT;

export const MOBILE_COMPOSER_METRICS = {
    shellRadius: 30,
    shellInset: 10,
    shellPaddingTop: 8,
    shellPaddingBottom: 8,
    inputMinHeight: 44,
    inputMaxHeight: 120,
    inputFontSize: 16,
    inputLineHeight: 22,
    inputPaddingTop: 4,
    inputPaddingBottom: 4,
    actionRowHeight: 44,
    actionSize: 44,
    addIconSize: 26,
    secondaryActionHeight: 44,
    effortWidth: 64,
    primaryActionSize: 44,
    primaryActionMarginLeft: 8,
    /** How much wider the primary button is with words beside its microphone. */
    primaryActionWordsWidth: 52,
    attachmentExtraHeight: 72,
} as const;

const metrics = MOBILE_COMPOSER_METRICS;

export const MOBILE_COMPOSER_BASE_HEIGHT =
    metrics.shellPaddingTop + metrics.inputMinHeight + metrics.actionRowHeight + metrics.shellPaddingBottom;
export const MOBILE_COMPOSER_CHROME_HEIGHT = MOBILE_COMPOSER_BASE_HEIGHT - metrics.inputMinHeight;

/** Aligns the first letter of the text with the plus icon below it. */
export function resolveAgentInputLayout(sizes: { shellInset: number; actionSize: number; addIconSize: number }) {
    const addGlyphOffset = (sizes.actionSize - sizes.addIconSize) / 2;
    return {
        shellInset: sizes.shellInset,
        addGlyphOffset,
        textInset: sizes.shellInset + addGlyphOffset,
        inputContainerPaddingLeft: addGlyphOffset,
        inputContainerPaddingRight: addGlyphOffset,
    };
}

export const MOBILE_COMPOSER_LAYOUT = resolveAgentInputLayout(metrics);

const centred = { alignItems: 'center', justifyContent: 'center' } as const;
const row = { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-start' } as const;

export function resolveMobileComposerActionGeometry(kind: 'primary' | 'icon') {
    const size = kind === 'primary' ? metrics.primaryActionSize : metrics.actionSize;
    const marginLeft = kind === 'primary' ? metrics.primaryActionMarginLeft : 0;
    return { ...centred, width: size, height: size, borderRadius: size / 2, flexShrink: 0, marginLeft };
}

export function resolveMobileComposerActionRowGeometry() {
    return { ...row, height: metrics.actionRowHeight, gap: 2, paddingHorizontal: 0 };
}

/**
 * The controls of the modes, and the room for the primary button's words behind them. It is as high as the controls. But
 * if they do not leave that much at their full width, it wraps onto a line of its own, where it has no height. The place
 * is as wide with the words as without them, so that the two cannot take turns.
 */
export function resolveMobileComposerMiddleGeometry() {
    const height = metrics.actionRowHeight;
    return {
        place: { flexDirection: 'row', flexWrap: 'wrap', flex: 1, minWidth: 0, height, overflow: 'hidden' },
        placeBesideWords: { marginRight: -metrics.primaryActionWordsWidth },
        controls: { ...row, flexGrow: 1, flexShrink: 1, minWidth: 0, height, overflow: 'hidden', gap: 2 },
        // It never has to shrink. But beside a view that cannot, the phone would reckon the controls as 0 wide.
        roomForWords: { width: metrics.primaryActionWordsWidth, flexShrink: 1 },
    } as const;
}

/** The layout of a button that opens a menu. If the row is too narrow, only the model's name is cut. */
export function resolveMobileComposerMenuGeometry(kind: 'icon' | 'permission' | 'model' | 'effort') {
    const height = metrics.secondaryActionHeight;
    const pill = { ...row, height, borderRadius: height / 2 };
    switch (kind) {
        case 'icon':
            return {
                frame: { width: metrics.actionSize, height, flexShrink: 0 },
                content: { ...centred, width: '100%', height: '100%' },
            } as const;
        case 'permission':
            return {
                frame: { height, flexShrink: 0 },
                content: { ...pill, ...centred, paddingLeft: 4, paddingRight: 8 },
            } as const;
        case 'model':
            return {
                frame: { height, flexShrink: 1, minWidth: 0 },
                content: { ...pill, minWidth: 0, justifyContent: 'flex-end', paddingLeft: 12, paddingRight: 4, gap: 7 },
            } as const;
        case 'effort':
            return {
                frame: { height, minWidth: metrics.effortWidth, flexShrink: 0 },
                content: { ...pill, minWidth: 0, paddingLeft: 4, paddingRight: 6, gap: 4 },
            } as const;
    }
}

export function resolveMobileComposerHeight(contentHeight: number, hasAttachments = false): number {
    const input = Math.max(
        metrics.inputMinHeight,
        contentHeight + metrics.inputPaddingTop + metrics.inputPaddingBottom,
    );
    return MOBILE_COMPOSER_CHROME_HEIGHT + input + (hasAttachments ? metrics.attachmentExtraHeight : 0);
}

/** The layout of a composer with a single line: a pill, whose text begins where its curve ends. */
export function resolveMobileCollapsedComposerGeometry(
    shellHeight = 56,
    contentPaddingLeft = 7,
    inputPaddingRight = 4,
) {
    const shellRadius = shellHeight / 2;
    const inputPaddingLeft = shellRadius - contentPaddingLeft;
    return {
        shellHeight,
        shellRadius,
        contentPaddingLeft,
        contentPaddingRight: contentPaddingLeft,
        inputPaddingLeft,
        inputPaddingRight,
        textInset: contentPaddingLeft + inputPaddingLeft,
    };
}
