/*
 * Fills a new session with fifty old texts, a long run of records that show nothing, and one
 * newest text, so that the run separates what can be seen. Everything goes into a single silent
 * append.
 */
import { count, type Scene } from '../scene';

export const hidden: Scene = {
    name: 'hidden',
    usage: '600',
    help: 'So many records that show nothing, between old and new text: loading must stop by itself on the way',
    run: async (computer, [given]) => {
        const records = count(given, 600);
        const session = await computer.startSession({
            title: `${records} hidden records`,
        });
        const say = (text: string) => session.dialect.text(computer.pace.id(), text);
        // One object serves the whole run: the callback below returns the same reference for each
        // place.
        const nothing = { role: 'agent' as const, content: { type: 'output', data: { type: 'system' } } };
        await session.record.append(
            [
                ...Array.from({ length: 50 }, (_, index) => say(`Old text ${index + 1}`)).flat(),
                ...Array.from({ length: records }, () => nothing),
                ...say('The newest text'),
            ],
            { silent: true },
        );
        return `Session ${session.id} has ${records} records without anything to see`;
    },
};
