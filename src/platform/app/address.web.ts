import type { ShowAddress } from './address.types';

const write = (path: string) => history.replaceState(history.state, '', path);

export const showAddress: ShowAddress = (path) => {
    const routed = location.pathname;
    write(path);
    return () => {
        // After the browser's own Back another history entry is in front. It keeps its address, by which the router
        // finds it.
        if (location.pathname === path) write(routed);
    };
};
