import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseEnv } from 'node:util'

// The server writes times in the communities' time zone.
process.env.TZ = 'Asia/Shanghai'

const file = join(dirname(fileURLToPath(import.meta.url)), '..', '.env.sandbox')

export const settings = { ...parseEnv(readFileSync(file, 'utf8')), ...process.env } as Record<string, string>
