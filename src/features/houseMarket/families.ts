/*
 * Describes the two groups of listings, homes to rent and homes to buy, as data that the shared
 * screens and helpers read. Each family has two kinds, and each kind lists the rows of its form.
 * `homeRecord.ts` takes the form's fields and the trait from here, while `useHomeSearch` takes the
 * listing type of the open tab and the ranges that it checks. A new input in a row therefore also
 * becomes part of what is loaded into the form and sent.
 */
import { propertyTypes, type HousingListing, type ListingDraft, type ListingQuery } from './api/housingListing'
import { amount, choice, count, number, place, text, together, type FormRow } from './formRows'

/**
 * These names exist both in a server record and in a form, so one `price.field` can read either.
 * It leaves out `id`, `userId` and `mediaFileUrl`.
 */
type ListingField = keyof HousingListing & keyof ListingDraft
type Filter = Exclude<keyof ListingQuery, 'pageNum' | 'pageSize' | 'propertyType'>

export interface HomeKind {
  /** One of `propertyTypes`. */
  type: string
  name: string
  action: string
  formTitle: string
  /** What the detail page shows about the home that somebody is looking for. */
  wish?: ('area' | 'price' | 'trait')[]
  /** `factUnit` is a shorter unit for the detail page. */
  price: { field: ListingField, label: string, unit: string, factUnit?: string }
  /**
   * The form shows its rows in this order, and its error messages follow the same order.
   */
  rows: FormRow[]
}

export interface Range {
  label: string
  unit: string
  /**
   * `mistake` is the message that `isValid` shows if this end is filled in with something other
   * than an unsigned decimal number.
   */
  ends: { field: Filter, placeholder: string, mistake: string }[]
}

/** One of the two groups of listings: homes to rent, or homes to buy. */
export interface HomeFamily {
  folder: string
  title: string
  /** The fact beside the price: the lease term, or the age of the home. */
  trait: { field: 'leaseTerm' | 'propertyAge', text: 'leaseTermDesc' | 'propertyAgeDesc', label: string, dict: string }
  /**
   * The position is the number of the tab: with `renting`, tab 0 searches for type "1" and tab 1
   * for type "2".
   */
  kinds: [offer: HomeKind, wish: HomeKind]
  ranges: Range[]
  /** True if the user can search for homes near themselves or near their community. */
  isNearby?: boolean
}

/**
 * The lowest price must come first, because `isValid` reports the first invalid end that it finds.
 */
const prices = (label: string, unit: string, lowest: Filter, highest: Filter): Range => ({
  label,
  unit,
  ends: [
    { field: lowest, placeholder: '最低价', mistake: '请输入正确的最低价' },
    { field: highest, placeholder: '最高价', mistake: '请输入正确的最高价' },
  ],
})

/**
 * The constants from here to `title` are shared by the two forms for a home on offer. The forms
 * for a wish use none of them.
 */
const layout = together('户型', count('bedroomCount', '室'), count('livingRoomCount', '厅'))
const lifts = together('梯户', count('elevatorCount', '梯'), count('householdCount', '户'))
const orientation = text('朝向', 'orientation', { optional: true })
const usage = [text('用途', 'usageType', { optional: true }), text('装修', 'decorationType', { optional: true })]
const title = text('标题', 'title')

const renting: HomeFamily = {
  folder: '/pagesneighborhood/propertyRent',
  title: '出租/求租',
  trait: { field: 'leaseTerm', text: 'leaseTermDesc', label: '租期', dict: 'lease_term' },
  kinds: [
    {
      type: propertyTypes.rentOut, name: '出租', action: '我要出租', formTitle: '发布出租',
      price: { field: 'rentAmount', label: '租金', unit: '元/月' },
      rows: [
        place, layout, amount('租金', 'rentAmount', '元/月'), choice, title, 'pictures', number('楼层', 'floorNum'),
        amount('面积', 'area', '㎡'), orientation, lifts, ...usage,
      ],
    },
    {
      type: propertyTypes.rent, name: '求租', action: '我要求租', formTitle: '我要求租', wish: ['trait', 'price'],
      price: { field: 'expectedRent', label: '意向租金', unit: '元/月' },
      rows: [place, choice, amount('意向租金', 'expectedRent', '元/月')],
    },
  ],
  ranges: [prices('租金', '元', 'minRent', 'maxRent')],
  isNearby: true,
}

/**
 * Here `floorNum` is a text row, so `toRecord` passes it on as typed. In `renting` it is a number
 * row, so "05" is sent as "5".
 */
const selling: HomeFamily = {
  folder: '/pagesneighborhood/propertyBuySell',
  title: '卖房/买房',
  trait: { field: 'propertyAge', text: 'propertyAgeDesc', label: '新旧度', dict: 'property_age' },
  kinds: [
    {
      type: propertyTypes.sell, name: '卖房', action: '我要卖房', formTitle: '发布卖房',
      price: { field: 'saleAmount', label: '售价', unit: '万元', factUnit: '万' },
      rows: [
        place, layout, amount('售价', 'saleAmount', '万元'), amount('面积', 'area', 'm²'), choice, title, 'pictures',
        text('楼层', 'floorNum'), amount('套内面积', 'insideArea', '㎡'), orientation, lifts, ...usage,
      ],
    },
    {
      type: propertyTypes.buy, name: '买房', action: '我要买房', formTitle: '我要买房', wish: ['area', 'price', 'trait'],
      price: { field: 'expectedSale', label: '售价', unit: '万元' },
      rows: [place, amount('面积', 'area', 'm²'), amount('意向售价', 'expectedSale', '万元'), choice],
    },
  ],
  ranges: [
    prices('售价', '万元', 'minSale', 'maxSale'),
    {
      label: '面积',
      unit: 'm²',
      ends: [
        { field: 'minArea', placeholder: '最小', mistake: '请输入正确的最小面积' },
        { field: 'maxArea', placeholder: '最大', mistake: '请输入正确的最大面积' },
      ],
    },
  ],
}

/**
 * The keys are the values of `familyName` in `routes.ts`, so rename them together.
 */
export const homeFamilies = { renting, selling }
