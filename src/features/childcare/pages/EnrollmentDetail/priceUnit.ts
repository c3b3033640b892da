import {
  getChildcareInstitution, listChildcareClasses, type ChildcareClassEntry, type ChildcareEnrollment,
} from '@/features/childcare/api/childcare'
import { store } from '@/store'

function unitIn(entries: ChildcareClassEntry[], { packageId, packageName }: ChildcareEnrollment) {
  const packages = entries.flatMap(({ packages }) => packages)
  const offer = packages.find(({ id }) => packageId && id === packageId)
    ?? packages.find(({ packageName: name }) => packageName && name?.trim() === packageName.trim())
  return offer?.priceUnit
}

const words: [word: RegExp, unit: string][] = [[/小时|钟点/, '小时'], [/次/, '次'], [/月/, '月']]

/** What the price is per, when the enrolment doesn't say it: as its package does, else as the package's name sounds. */
export async function findPriceUnit(enrollment: ChildcareEnrollment) {
  const { priceUnit, institutionId, packageName = '' } = enrollment
  if (priceUnit) return priceUnit
  const known = await (async () => {
    const unit = unitIn((await getChildcareInstitution(store.communityId))?.classes ?? [], enrollment)
    return unit || (institutionId && unitIn(await listChildcareClasses(institutionId), enrollment))
  })().catch(() => undefined)
  return known || words.find(([word]) => word.test(packageName))?.[1] || '元'
}
