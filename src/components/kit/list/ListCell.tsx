import type { FlashListProps } from '@shopify/flash-list';

/** What a long list puts round each row. On the phone its own view is as light as can be. */
export const ListCell: FlashListProps<unknown>['CellRendererComponent'] = undefined;
