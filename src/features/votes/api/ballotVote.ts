import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

export const joinStates = { notVoted: '0', voted: '1' }
export const voteTypes = { oneChoice: '1', severalChoices: '2', onePicture: '3', severalPictures: '4' }

export interface VoteItem {
  id: string
  content: string
  imageUrl?: string
  /** The number of votes for this option. `rate` is their share in percent. */
  selectedCnt?: number
  rate?: number | string
}

export interface BallotVote {
  id: string
  title: string
  introduction?: string
  startTime: string
  endTime: string
  /** One of `joinStates`. */
  joinStatus: string
  /** The description, as HTML. */
  description?: string
  /** One of `voteTypes`. */
  voteType?: string
  /** The greatest number of options that a user may choose. */
  voteCnt?: number | null
  /** The ids of the options that the user has chosen. */
  selectedResult?: string[] | null
  voteItemList?: VoteItem[] | null
}

const url = '/app/ballotVoteConfig'

export const listBallotVotes = (params: PageRequest & { communityId: string }) => requestPage<BallotVote>({ url: `${url}/list`, params })
export const getBallotVote = (id: string) => requestRecord<BallotVote>({ url: path`/app/ballotVoteConfig/${id}` })
export const submitBallotVote = (data: { id: string, selectedResult: string[] }) => request({ url, method: 'post', data })

export const hasVoted = ({ joinStatus }: BallotVote) => joinStatus === joinStates.voted
