import { quietly } from '@/api/request'
import {
  getChildcareInstitution, listChildcareClasses, type ChildcareEnrollment, type ChildcarePackage,
} from '@/features/childcare/api/childcare'
import { store } from '@/store'

function unitIn(classes: { packages?: ChildcarePackage[] }[], { packageId, packageName }: ChildcareEnrollment) {
  const packages = classes.flatMap(({ packages }) => packages ?? [])
  return packages.find(({ id }) => packageId && id === packageId)?.priceUnit
    || packages.find(({ packageName: name }) => packageName && name?.trim() === packageName.trim())?.priceUnit
}

const words: [word: RegExp, unit: string][] = [[/小时|钟点/, '小时'], [/次/, '次'], [/月/, '月']]

/** Finds the unit of the price, such as "月". It is in the enrolment, in its package, or in the package's name. */
export async function findPriceUnit(enrollment: ChildcareEnrollment) {
  const { priceUnit, institutionId, packageName = '' } = enrollment
  if (priceUnit) return priceUnit
  const known = await (async () => {
    const info = await quietly(() => getChildcareInstitution(store.communityId))
    return unitIn(info?.classes ?? [], enrollment)
      || (institutionId && unitIn(await quietly(() => listChildcareClasses(institutionId)), enrollment))
  })().catch(() => undefined)
  return known || words.find(([word]) => word.test(packageName))?.[1] || '元'
}
