const sources: Record<string, string> = { direct: '直接预约', work_consult: '作品咨询' }

/** Returns a text that says where the user made the appointment. For an unknown `source` it returns `otherwise`. */
export const sourceLabel = (source: string, otherwise = source) => sources[source] ?? otherwise
