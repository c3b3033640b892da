/*
 * Finds the unit of an enrolment's price by trying in turn the enrolment itself, the packages on
 * offer, a word in the package's name, and at last 元.
 */
import { quietly } from '@/api/failures'
import {
  getChildcareInstitution, listChildcareClasses, type ChildcareEnrollment, type ChildcarePackage,
} from '@/features/childcare/api/childcare'
import { store } from '@/store'

function unitIn(classes: { packages?: ChildcarePackage[] }[], { packageId, packageName }: ChildcareEnrollment) {
  const packages = classes.flatMap(({ packages }) => packages ?? [])
  // A package found by its id but without a unit doesn't end the search, since one with the same
  // name may supply it. The checks on `packageId` and `packageName` keep two undefined values from
  // matching.
  return packages.find(({ id }) => packageId && id === packageId)?.priceUnit
    || packages.find(({ packageName: name }) => packageName && name?.trim() === packageName.trim())?.priceUnit
}

const unitWords: [word: RegExp, unit: string][] = [[/小时|钟点/, '小时'], [/次/, '次'], [/月/, '月']]

async function findUnitOfPackage(enrollment: ChildcareEnrollment) {
  const info = await quietly(() => getChildcareInstitution(store.communityId))
  const unit = unitIn(info?.classes ?? [], enrollment)
  const { institutionId } = enrollment
  if (unit || !institutionId) return unit
  return unitIn(await quietly(() => listChildcareClasses(institutionId)), enrollment)
}

export async function findPriceUnit(enrollment: ChildcareEnrollment) {
  const { priceUnit, packageName = '' } = enrollment
  if (priceUnit) return priceUnit
  // If a request fails, the name still decides: 包月 gives 月.
  const unitOfPackage = await findUnitOfPackage(enrollment).catch(() => undefined)
  return unitOfPackage || unitWords.find(([word]) => word.test(packageName))?.[1] || '元'
}
