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

const unitWords: [word: RegExp, unit: string][] = [[/小时|钟点/, '小时'], [/次/, '次'], [/月/, '月']]

/** Looks for the enrolment's package in the current community's institution, and then in the institution of the enrolment. */
async function findUnitOfPackage(enrollment: ChildcareEnrollment) {
  const info = await quietly(() => getChildcareInstitution(store.communityId))
  const unit = unitIn(info?.classes ?? [], enrollment)
  const { institutionId } = enrollment
  if (unit || !institutionId) return unit
  return unitIn(await quietly(() => listChildcareClasses(institutionId)), enrollment)
}

/** Finds the unit of the price, such as "月". It is in the enrolment, in its package, or in the package's name. */
export async function findPriceUnit(enrollment: ChildcareEnrollment) {
  const { priceUnit, packageName = '' } = enrollment
  if (priceUnit) return priceUnit
  const unitOfPackage = await findUnitOfPackage(enrollment).catch(() => undefined)
  return unitOfPackage || unitWords.find(([word]) => word.test(packageName))?.[1] || '元'
}
