const sources: Record<string, string> = { direct: '直接预约', work_consult: '作品咨询' }

/** Returns a text that says where the user made the appointment, or `otherwise` if `source` is unknown. */
export const sourceLabel = (source: string, otherwise = source) => sources[source] ?? otherwise
