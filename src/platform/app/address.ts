import type { ShowAddress } from './address.types';

/** A phone shows no address. */
export const showAddress: ShowAddress = () => () => {};
