import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** What the user wants to do with a home. */
export const propertyTypes = { rentOut: '1', rent: '2', sell: '3', buy: '4' }

/** Where the user looks for a home. */
export const searchPlaces = { nearUser: '1', nearCommunity: '2', everywhere: '3' }

export interface ListingDraft {
  /** One of `propertyTypes`. */
  propertyType: string
  /** A value of the dictionary "area_dict". */
  cityCode: string
  cityName: string
  communityId: string
  communityName: string
  bedroomCount: string
  livingRoomCount: string
  /** The monthly rent in yuan: `rentAmount` for a home on offer, `expectedRent` if the user looks for a home. */
  rentAmount: string
  expectedRent: string
  /** The price in units of 10,000 yuan: `saleAmount` for a home on offer, `expectedSale` if the user looks for a home. */
  saleAmount: string
  expectedSale: string
  leaseTerm: string
  leaseTermDesc: string
  propertyAge: string
  propertyAgeDesc: string
  title: string
  /** The file ids of the pictures, separated by commas. */
  mediaFile: string
  floorNum: string
  /** The floor area in m². `insideArea` leaves out the home's share of the stairs and lifts. */
  area: string
  insideArea: string
  orientation: string
  elevatorCount: string
  /** The number of homes on each floor. */
  householdCount: string
  usageType: string
  decorationType: string
  contactPerson: string
  contactPhone: string
}

type Amounts = 'bedroomCount' | 'livingRoomCount' | 'rentAmount' | 'expectedRent' | 'saleAmount' | 'expectedSale' | 'leaseTerm'
  | 'propertyAge' | 'floorNum' | 'area' | 'insideArea' | 'elevatorCount' | 'householdCount'

/** The server may return amounts as numbers, although the app sends texts. */
export type HousingListing = Partial<Omit<ListingDraft, Amounts>> & { [Amount in Amounts]?: string | number } & {
  id: string
  userId: string
  propertyType: string
  /** The addresses of the pictures, separated by commas. */
  mediaFileUrl?: string
}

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

export interface ListingPlace {
  /** One of `searchPlaces`. */
  location?: string
  addressLongitude?: number | string
  addressLatitude?: number | string
}

const url = '/app/neighborhoodPropertyInfo'

export const listListings = (params: ListingQuery & ListingPlace & { communityId: string }) =>
  requestPage<HousingListing>({ url: `${url}/list`, params })
export const listMyListings = ({ communityId: neighborhoodId, ...params }: ListingQuery & { communityId: string }) =>
  requestPage<HousingListing>({ url: `${url}/myList`, params: { ...params, neighborhoodId } })
/** Only staff may list the homes of all users. */
export const listAllListings = (params: ListingQuery) => requestPage<HousingListing>({ url: `${url}/allList`, params })
export const getListing = (id: string) => requestRecord<HousingListing>({ url: path`/app/neighborhoodPropertyInfo/${id}` })

export const addListing = (data: Partial<ListingDraft>) => request({ url: `${url}/userAdd`, method: 'post', data })
export const updateListing = (data: Partial<ListingDraft> & { id: string }) =>
  request({ url: `${url}/userEdit`, method: 'put', data, latest: getListing })
export const deleteListing = (id: string) =>
  request({ url: path`/app/neighborhoodPropertyInfo/userDel/${id}`, method: 'delete' })
