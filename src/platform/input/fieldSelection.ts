import type { SetFieldSelection } from './fieldSelection.types';

export const setFieldSelection: SetFieldSelection = (field, { start, end }) => field.setSelection(start, end);
