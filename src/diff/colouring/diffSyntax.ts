import { SyntaxService } from './SyntaxService';
import { createSyntaxWorker } from './syntaxWorker';

/**
 * A background runtime cannot be ended. So the service is a global: code that is loaded again during development finds
 * the old service, and starts no second runtime.
 */
const host = globalThis as { __jorviDiffSyntaxService?: SyntaxService };
host.__jorviDiffSyntaxService ??= new SyntaxService(createSyntaxWorker());

/** The one syntax service of the process. */
export const diffSyntax: SyntaxService = host.__jorviDiffSyntaxService;
