import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'

/** The settings of `.env`, as the sandbox's side of them needs. */
export const settings = {
  ...parseEnv(readFileSync(new URL('../.env', import.meta.url), 'utf8')),
  ...process.env,
} as Record<string, string>
