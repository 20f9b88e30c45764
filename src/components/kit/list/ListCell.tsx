import type { FlashListProps } from '@shopify/flash-list';

/**
 * The view that a FlashList puts round each row. Undefined on the phone, where the list's own is as light as can be.
 */
export const ListCell: FlashListProps<unknown>['CellRendererComponent'] = undefined;
