import { rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Computer } from '../../computer';
import { createCleanRepository, Repository } from '../../scratch/repository';

const CART = `export interface Line {
    article: string;
    price: number;
    count: number;
}

/** What the customer pays, in euros. */
export function total(lines: Line[], discount = 0): number {
    const sum = lines.reduce((sum, line) => sum + line.price * line.count, 0);
    return sum - sum * discount;
}
`;
const CART_TEST = `import { total } from '../cart';

test('adds up the lines', () => {
    expect(total([{ article: 'tea', price: 4, count: 2 }])).toBe(8);
});
`;

/** Names of files are often longer than a phone is wide, and differ in their last letters only. */
export const ORDERS = 'src/components/orders/OrderListWithStickyDayHeadersAndRunningTotals.tsx';
export const ORDERS_TEST = ORDERS.replace('.tsx', '.test.tsx');
const DRAWS_ORDERS = `import { Row } from './Row';

export function OrderList({ orders }: { orders: Order[] }) {
    return orders.map((order) => <Row key={order.id} order={order} />);
}
`;
const TESTS_ORDERS = `import { OrderList } from './OrderListWithStickyDayHeadersAndRunningTotals';

test('draws every order', () => {
    expect(OrderList({ orders: [] })).toEqual([]);
});
`;

/** The project of the day, as it was in the morning. */
export async function createShop({ scratch }: Computer): Promise<void> {
    // Projects are often on another disk, behind a link. Git then reports another path than the agents do.
    const place = join('disk', 'shop');
    const path = join(scratch.home, place);
    const link = join(scratch.home, 'shop');
    // The scene may have been played before, and its changes would be in the way.
    rmSync(path, { recursive: true, force: true });
    rmSync(link, { force: true });
    const files = {
        'src/cart.ts': CART,
        'src/cart.test.ts': CART_TEST,
        [ORDERS]: DRAWS_ORDERS,
        [ORDERS_TEST]: TESTS_ORDERS,
    };
    const shop = await createCleanRepository(scratch, place).catch((error) => {
        if (scratch.hasGit) throw error;
    });
    if (shop) await shop.commit('Add a cart', files);
    else new Repository(scratch, path).write(files);
    // On Windows only an administrator may make other links than junctions.
    symlinkSync(path, link, 'junction');
}
