import { MOBILE_GLASS_HEADER_HEIGHT } from '@/constants/floatingHeader';
import type { PickerKind } from './pickerState';

export const MAX_POPUP_HEIGHT = 264;
/** Room for all modes of an agent: nobody chooses a mode that is out of sight. */
export const MAX_MODES_HEIGHT = 312;
/** A picker with more rows than this has a search field. */
export const ROWS_WITHOUT_SEARCH = 4;

const FOLDER_HEIGHT = 44;

/**
 * How much of the recent folders shows below the field and so many small lines: the last one is cut in half, which tells
 * that there are more. Letters of twice their size still leave a row its height.
 */
export function resolveFoldersHeight(smallLines: number, fontScale: number): number {
    const field = 44 + 1;
    const room = MAX_POPUP_HEIGHT - 2 * 8 - field - smallLines * (8 + 16 * fontScale);
    return (Math.floor(room / FOLDER_HEIGHT - 0.5) + 0.5) * FOLDER_HEIGHT;
}

/** How high a popup will be, until it has been measured. */
export function estimatePopupHeight(picker: PickerKind, rows: number): number {
    let height = MAX_POPUP_HEIGHT;
    if (picker === 'settings') height = 48 + 46 * rows;
    if (picker === 'agent') height = 24 + 40 * rows + (rows > ROWS_WITHOUT_SEARCH ? 44 : 0);
    return Math.min(MAX_POPUP_HEIGHT, height);
}

export interface PopupSurroundings {
    windowHeight: number;
    safeArea: { top: number; bottom: number };
    /** How far the keyboard has lifted composer and panel. */
    lift: number;
    composerHeight: number;
    /** 0 until it has been measured. */
    panelHeight: number;
}

const ROW_OFFSETS = { machine: 48, path: 96, worktree: 144 };
const ROW_HEIGHT = 48;

/** The popup stands above the composer or above the row that opened it, but never under the header. */
export function resolvePopupTop(picker: PickerKind, height: number, around: PopupSurroundings): number {
    const { windowHeight, safeArea, lift, composerHeight, panelHeight } = around;
    const headerBottom = safeArea.top + MOBILE_GLASS_HEADER_HEIGHT;
    const composerTop = windowHeight - safeArea.bottom - lift - composerHeight;
    const highest = headerBottom + 12;
    if (picker === 'agent' || picker === 'settings') return Math.max(highest, composerTop - height - 10);
    if (panelHeight > 0) {
        const rowBottom = composerTop - 12 - panelHeight + ROW_OFFSETS[picker];
        return Math.max(highest, rowBottom - ROW_HEIGHT - height - 8);
    }
    const anchor = headerBottom + 20 + ROW_OFFSETS[picker];
    const fitsBelow = anchor + 8 + MAX_POPUP_HEIGHT <= composerTop - 12;
    return fitsBelow ? anchor + 8 : Math.max(highest, anchor - MAX_POPUP_HEIGHT - 8);
}
