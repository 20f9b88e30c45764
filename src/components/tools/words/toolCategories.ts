import { jorviToolDisplay, type ToolCategory } from './jorviToolDisplay';
import { knownTools } from './knownTools';

export const getToolSummaryCategory = (name: string): ToolCategory =>
    (jorviToolDisplay.get(name) ?? knownTools.get(name))?.category ?? 'other';

export const isTerminalToolName = (name: string): boolean => getToolSummaryCategory(name) === 'terminal';

export const isInteractiveQuestionToolName = (name: string): boolean => knownTools.get(name)?.isQuestion === true;

export const isPlanToolName = (name: string): boolean => knownTools.get(name)?.isPlan === true;

/** The tools of an MCP server are named "mcp__server__tool". */
export const isMCPToolName = (name: string): boolean => name.startsWith('mcp__');

/** False for calls whose view names its files itself. */
export const shouldRenderToolCardHeader = (name: string): boolean =>
    name !== 'file' && !knownTools.get(name)?.hasOwnHeader;
