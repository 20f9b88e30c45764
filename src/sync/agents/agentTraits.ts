import { ownEntry } from '@/utils/values/ownEntry';
import type { AgentKey } from './agentDefaults';

/** What an agent's command line takes. */
interface AgentTraits {
    takesPictures: boolean;
    /** It knows exactly the permission modes of its table, whatever the session lists. */
    hasFixedModes: boolean;
    /** It is sent every mode with each message. The others are sent only what the user chose. */
    needsAllModes: boolean;
    /** It takes any model that its user configured: how such a model is described. Null if it takes only its own. */
    otherModels: string | null;
}

const agentTraits: Record<AgentKey, AgentTraits> = {
    claude: { takesPictures: true, hasFixedModes: true, needsAllModes: false, otherModels: null },
    codex: { takesPictures: true, hasFixedModes: true, needsAllModes: true, otherModels: 'custom model' },
    gemini: { takesPictures: false, hasFixedModes: false, needsAllModes: false, otherModels: null },
    openclaw: { takesPictures: false, hasFixedModes: true, needsAllModes: false, otherModels: null },
    agy: { takesPictures: false, hasFixedModes: true, needsAllModes: true, otherModels: 'saved model' },
};

/** Undefined for Kez, which tells what it takes, and for an agent that the app does not know. */
export function agentTraitsOf(flavor: string | null | undefined): AgentTraits | undefined {
    return flavor ? ownEntry(agentTraits, flavor) : undefined;
}
