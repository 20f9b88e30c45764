import { fieldsOf } from '@/utils/values/fields';
import { listOf } from './inputValues';

/** The changes that Gemini's edit lists in its call, or else in its input. Their fields may hold anything. */
export function getEditPieces(input: Record<string, unknown>): Record<string, unknown>[] {
    const content = listOf(fieldsOf(input.toolCall).content);
    return (content.length > 0 ? content : listOf(input.input)).map(fieldsOf);
}
