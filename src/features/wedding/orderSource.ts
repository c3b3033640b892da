/**
 * Gives the Chinese label of an appointment's source, or `otherwise` if it is unknown.
 */
const sources: Record<string, string> = { direct: '直接预约', work_consult: '作品咨询' }

export const sourceLabel = (source: string, otherwise = source) => sources[source] ?? otherwise
