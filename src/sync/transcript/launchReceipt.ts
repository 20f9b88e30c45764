import { fieldsOf } from '@/utils/values/fields';

/**
 * A call that starts a sub-agent in the background ends as soon as the sub-agent has begun. Its result says no more
 * than that.
 */
export const isLaunchReceipt = (result: unknown): boolean => fieldsOf(result).status === 'async_launched';
