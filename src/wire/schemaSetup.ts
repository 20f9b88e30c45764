import { z } from 'zod';

// Otherwise each schema is compiled at its first use, which on the phone's engine holds up the first transcript for
// longer than the compiled code ever saves. A schema reads this when it is made, so it comes before them all.
z.config({ jitless: true });
