import { Item } from '@/components/kit/list/Item';
import { LIST_LATE_MS, useHasElapsed } from '@/components/kit/useHasElapsed';
import { t } from '@/text/t';
import { RowIcon } from './RowIcon';

/** Stands for the account's computers until the relay has told of them. The app asks again and again. */
export function LoadingComputers() {
    const isLate = useHasElapsed(LIST_LATE_MS);
    return (
        <Item
            loading
            title={t('common.loading')}
            subtitle={isLate ? t('modals.serverUnreachable') : undefined}
            subtitleLines={0}
            icon={<RowIcon name="desktop-outline" tone="off" />}
        />
    );
}
