import type { ShowAddress } from './address.types';

/** A phone shows none. */
export const showAddress: ShowAddress = () => () => {};
