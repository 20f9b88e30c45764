import type { SetFieldSelection } from './fieldSelection.types';

export const setFieldSelection: SetFieldSelection = (field, { start, end }) =>
    (field as unknown as HTMLTextAreaElement).setSelectionRange(start, end);
