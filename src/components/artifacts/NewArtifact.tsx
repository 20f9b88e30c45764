import { router } from 'expo-router';
import { useState } from 'react';
import { random } from '@/platform/cryptography/random';
import { loadUnsavedDocument } from '@/sync/storage/persistence';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { ArtifactForm } from './ArtifactForm';
import { type ArtifactFields, EMPTY_FIELDS, toSaved } from './artifactFields';
import { useStoredOnLeave } from './useStoredOnLeave';

const FORM = 'new';

export function NewArtifact() {
    const [left] = useState(() => loadUnsavedDocument(FORM));
    const [fields, setFields] = useState<ArtifactFields>(left ?? EMPTY_FIELDS);
    // The same id for all attempts to save, so that they create only one document. It is not stored with the fields: they
    // may be filled with another document later, which must not replace one that was saved under this id.
    const [id] = useState(() => random.uuid());
    const isUnsaved = toSaved(fields) !== null;
    const forget = useStoredOnLeave(FORM, isUnsaved ? { ...fields, seen: null } : null);
    return (
        <ArtifactForm
            headerTitle={t('artifacts.new')}
            fields={fields}
            onChange={setFields}
            canSave
            isUnsaved={isUnsaved}
            save={(title, body) => sync.createArtifact(title, body, undefined, undefined, id)}
            failure={t('artifacts.createError')}
            forget={forget}
            leave={() => router.replace(`/artifacts/${id}`)}
        />
    );
}
