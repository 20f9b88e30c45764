import type { FlashListProps } from '@shopify/flash-list';

/** What a long list scrolls in. On the phone its own view tells nothing that is not so. */
export const ListScrollView: FlashListProps<unknown>['renderScrollComponent'] = undefined;
