import { redirectOutsideLink } from '@/hooks/navigation/redirectOutsideLink';

/** The router calls this function for every link from outside, including the one that started the app. */
export const redirectSystemPath = ({ path }: { path: string }): string => redirectOutsideLink(path);
