import { redirectOutsideLink } from '@/hooks/navigation/redirectOutsideLink';

/** The router asks it about every link from outside, also about the one that started the app. */
export const redirectSystemPath = ({ path }: { path: string }): string => redirectOutsideLink(path);
