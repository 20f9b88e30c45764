import { z } from 'zod';

// Without this each schema is compiled at its first use. On the phone's engine that delays the first transcript by more
// than the compiled code ever saves. A schema reads this setting when it is made, so this module is imported before all
// schemas.
z.config({ jitless: true });
