import { getImageUrl } from '@/utils/pictures'

const sample = (name: string) => getImageUrl(`renovation/sample-${name}.png`)

/** How the papers look that a filing asks for. */
export const samples = {
  ownerAuthorization: sample('owner-authorization'),
  qualification: sample('qualification'),
  companyAuthorization: sample('company-authorization'),
  companyPromise: sample('company-promise'),
  ownPromise: sample('own-promise'),
}
