import { SyntaxService } from './SyntaxService';
import { createSyntaxWorker } from './syntaxWorker';

/** A runtime cannot be ended, so code that is loaded again during development must find the service that has one. */
const host = globalThis as { __jorviDiffSyntaxService?: SyntaxService };
host.__jorviDiffSyntaxService ??= new SyntaxService(createSyntaxWorker());

/** The one syntax service of the process. */
export const diffSyntax: SyntaxService = host.__jorviDiffSyntaxService;
