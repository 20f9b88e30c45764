import type { FlashListProps } from '@shopify/flash-list';

/** The scroll view of a FlashList. Undefined on the phone, where the list's own needs no correction. */
export const ListScrollView: FlashListProps<unknown>['renderScrollComponent'] = undefined;
