export interface Size {
    width: number;
    height: number;
}

/**
 * Where somebody reads among blocks that stand one below the other, and whose heights only a measurement tells: they
 * change with the width of the screen, and with the text. All numbers are in points.
 */
export class ReadingPlace {
    private readonly sizes: (Size | undefined)[] = [];
    private width = 0;
    private offset = 0;
    /** The screen begins at this share of the block's height, and `above` points before it. */
    private place: { block: number; share: number; above: number };

    /** Begins at the top of a block, with a margin above it. */
    constructor(block: number, above: number) {
        this.place = { block, share: 0, above };
    }

    /** Takes the size of a block as it is drawn now. Returns the offset to scroll to if the place has moved. */
    measured(block: number, size: Size): number | undefined {
        this.sizes[block] = size;
        this.width = size.width;
        const offset = this.find();
        if (offset === undefined || Math.abs(offset - this.offset) < 1) return undefined;
        this.offset = offset;
        return offset;
    }

    /**
     * Takes where the reader has scrolled to, and how wide the blocks are then. Until all of them are measured at that
     * width, the scroll view has only moved by itself.
     */
    scrolled(offset: number, width: number): void {
        if (Math.abs(offset - this.offset) < 1 || Math.abs(width - this.width) > 1) return;
        let top = 0;
        for (const [block, size] of this.sizes.entries()) {
            if (size?.width !== this.width) return;
            if (top + size.height > offset) {
                this.place = { block, share: (offset - top) / size.height, above: 0 };
                this.offset = offset;
                return;
            }
            top += size.height;
        }
    }

    /** Undefined until all blocks down to this one are measured at the same width. */
    private find(): number | undefined {
        const { block, share, above } = this.place;
        let top = 0;
        for (let at = 0; at <= block; at++) {
            const size = this.sizes[at];
            if (size?.width !== this.width) return undefined;
            top += at < block ? size.height : size.height * share;
        }
        return Math.max(0, top - above);
    }
}
