import type { ShowAddress } from './address.types';

const write = (path: string) => history.replaceState(history.state, '', path);

export const showAddress: ShowAddress = (path) => {
    const routed = location.pathname;
    write(path);
    return () => {
        // The browser's own Back has another entry in front already. Those are found again by the router's addresses.
        if (location.pathname === path) write(routed);
    };
};
