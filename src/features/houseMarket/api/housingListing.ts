import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** The details of a home that somebody offers or looks for. */
export interface ListingDraft {
  /** A value of the dictionary "property_type": "1" to let, "2" to rent, "3" for sale, "4" to buy. */
  propertyType: string
  /** The area in which the community lies: a value of the dictionary "area_dict", and its label. */
  cityCode: string
  cityName: string
  communityId: string
  communityName: string
  bedroomCount: string
  livingRoomCount: string
  /** Yuan a month: the asked rent, and the rent that somebody would pay. */
  rentAmount: string
  expectedRent: string
  /** In 万元: the asked price, and the price that somebody would pay. */
  saleAmount: string
  expectedSale: string
  /** A value of the dictionary "lease_term", and its label. */
  leaseTerm: string
  leaseTermDesc: string
  /** A value of the dictionary "property_age", and its label. */
  propertyAge: string
  propertyAgeDesc: string
  title: string
  /** Pictures: the ids of their files joined by commas. */
  mediaFile: string
  floorNum: string
  /** In m², like `insideArea`. */
  area: string
  insideArea: string
  orientation: string
  /** The number of lifts, and of homes on a floor that share them. */
  elevatorCount: string
  householdCount: string
  usageType: string
  decorationType: string
  contactPerson: string
  contactPhone: string
}

type Amounts = 'bedroomCount' | 'livingRoomCount' | 'rentAmount' | 'expectedRent' | 'saleAmount' | 'expectedSale' | 'leaseTerm'
  | 'propertyAge' | 'floorNum' | 'area' | 'insideArea' | 'elevatorCount' | 'householdCount'

/** A home that a neighbour offers or looks for. Amounts are sent as texts and may come back as numbers. */
export type HousingListing = Partial<Omit<ListingDraft, Amounts>> & { [Amount in Amounts]?: string | number } & {
  id: string
  userId: string
  propertyType: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
}

/** The search terms of a list. */
export interface ListingQuery extends PageRequest {
  propertyType: string
  keyword?: string
  minRent?: string
  maxRent?: string
  leaseTerm?: string
  minSale?: string
  maxSale?: string
  minArea?: string
  maxArea?: string
  propertyAge?: string
}

/** "1": near the user, "2": near their community, "3": anywhere. */
export interface ListingPlace {
  location?: string
  addressLongitude?: number | string
  addressLatitude?: number | string
}

const url = '/app/neighborhoodPropertyInfo'

export const listListings = (params: ListingQuery & ListingPlace & { communityId: string }) =>
  requestPage<HousingListing>({ url: `${url}/list`, params })
/** Lists the user's own homes. The service calls the current community a neighbourhood here. */
export const listMyListings = ({ communityId: neighborhoodId, ...params }: ListingQuery & { communityId: string }) =>
  requestPage<HousingListing>({ url: `${url}/myList`, params: { ...params, neighborhoodId } })
/** Lists everybody's homes, for the staff who manage them. */
export const listAllListings = (params: ListingQuery) => requestPage<HousingListing>({ url: `${url}/allList`, params })
export const getListing = (id: string) => requestRecord<HousingListing>({ url: path`/app/neighborhoodPropertyInfo/${id}` })

export const addListing = (data: Partial<ListingDraft>) => request({ url: `${url}/userAdd`, method: 'post', data })
export const updateListing = (data: Partial<ListingDraft> & { id: string }) =>
  request({ url: `${url}/userEdit`, method: 'put', data, latest: getListing })
export const deleteListing = (id: string) =>
  request({ url: path`/app/neighborhoodPropertyInfo/userDel/${id}`, method: 'delete' })
