import { router } from 'expo-router';
import { useState } from 'react';
import { random } from '@/platform/cryptography/random';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { ArtifactForm } from './ArtifactForm';
import { EMPTY_FIELDS, toSaved } from './artifactFields';

export function NewArtifact() {
    const [fields, setFields] = useState(EMPTY_FIELDS);
    // The same id for all attempts to save, so that they create only one document.
    const [id] = useState(() => random.uuid());
    return (
        <ArtifactForm
            headerTitle={t('artifacts.new')}
            fields={fields}
            onChange={setFields}
            canSave
            isUnsaved={toSaved(fields) !== null}
            save={(title, body) => sync.createArtifact(title, body, undefined, undefined, id)}
            failure={t('artifacts.createError')}
            leave={() => router.replace(`/artifacts/${id}`)}
        />
    );
}
