import { normalizeTrustedOrigin } from '../src/utils/trustedOrigin.ts'

type Form = [description: string, test: (value: string) => boolean]

const isWebAddress = (value: string) => /^https?:\/\/[^/]/.test(value) && URL.canParse(value)
const isAddressOrPath = (value: string) => /^\/(?!\/)/.test(value) || isWebAddress(value)
const address: Form = ['https://… or a path of VITE_SERVER', isAddressOrPath]
const site: Form = ['https://… or a path of VITE_SERVER, without a last slash', value => isAddressOrPath(value) && !value.endsWith('/')]
const folder: Form = ['https://…/ or a path of VITE_SERVER, with a last slash', value => isAddressOrPath(value) && value.endsWith('/')]

const listOf = ([description, test]: Form): Form => [`${description}; several joined by commas`, value => value.split(',').every(test)]
const letters = (...lengths: number[]): Form =>
  [`${lengths.join(' or ')} letters`, value => /^[\x20-\x7e]+$/.test(value) && lengths.includes(value.length)]
const hex = (length: number, start = ''): Form =>
  [`${length} hexadecimal digits${start && ` that begin with ${start}`}`,
    value => /^[\da-f]+$/i.test(value) && value.length === length && value.startsWith(start)]

function isPosition(value: string) {
  const [longitude, latitude, ...others] = value.split(',').map(text => text.trim() ? Number(text) : NaN)
  return !others.length && Math.abs(longitude) <= 180 && Math.abs(latitude) <= 90
}

function isMiniPrograms(value: string) {
  try {
    const programs: unknown = JSON.parse(value)
    return Array.isArray(programs) && programs.every(program => ['appid', 'id', 'path'].every(name => typeof program?.[name] === 'string'))
  } catch {
    return false
  }
}

/** The first pattern that fits a setting's name is used. */
const forms: [name: RegExp, form: Form][] = [
  [/^VITE_SERVER$/, ['https://… without a path or a last slash', value => isWebAddress(value) && new URL(value).origin === value]],
  [/^VITE_SITE_URL$/, ['https://…', isWebAddress]],
  [/^VITE_(AI|KNOWLEDGE|MALL)_URL$/, site],
  [/^VITE_(MALL_)?IMAGE_URL$/, folder],
  [/^VITE_FILES_URL$/, listOf(folder)],
  // These addresses may also begin with another app's scheme, to open that app.
  [/^VITE_(PLATFORM_APP|MAP_ROUTE)_URL$/, ['an address', value => /^[a-z][\w+.-]*:/i.test(value)]],
  [/_URL$/, address],
  [/^VITE_SSO_PATH$/, ['/…, a path of the server\'s API', value => /^\/(?!\/)/.test(value)]],
  [/^VITE_PARTNER_TOKEN$/, ['a text with {phone} in it', value => value.includes('{phone}')]],
  [/^VITE_TRUSTED_ORIGINS$/, listOf(['https://… or a domain', value => Boolean(normalizeTrustedOrigin(value))])],
  [/^VITE_ADDRESS_CENTRE$/, ['longitude,latitude', isPosition]],
  [/^VITE_MINI_PROGRAMS$/, ['JSON: [{ "appid": "…", "id": "gh_…", "path": "…" }]', isMiniPrograms]],
  [/^VITE_SM2_PUBLIC_KEY$/, hex(130, '04')],
  [/^VITE_SM2_PRIVATE_KEY$/, hex(64)],
  [/^VITE_SM4_(KEY|IV)$/, hex(32)],
  [/^VITE_(RECORD|QR|PARTNER|MALL)_KEY$/, letters(16, 24, 32)],
  [/^VITE_(RECORD|QR|PARTNER|MALL)_IV$/, letters(16)],
]

export function findWrongSettings(settings: Record<string, string | undefined>) {
  return Object.entries(settings).flatMap(([name, value]) => {
    const [, [description, test]] = forms.find(([pattern]) => pattern.test(name)) ?? [undefined, ['', () => true]]
    return !value || test(value) ? [] : `${name}: ${description}`
  })
}
