/*
 * Builds the sample pictures' addresses once, on import: `sample('qualification')` asks for
 * `renovation/sample-qualification.png`.
 */
import { getImageUrl } from '@/utils/pictures'

const sample = (name: string) => getImageUrl(`renovation/sample-${name}.png`)

export const samples = {
  ownerAuthorization: sample('owner-authorization'),
  qualification: sample('qualification'),
  companyAuthorization: sample('company-authorization'),
  companyPromise: sample('company-promise'),
  ownPromise: sample('own-promise'),
}
