import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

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
  /** "1" once the user has voted. */
  joinStatus: string
  /** The description, as HTML. */
  description?: string
  /** "1": one choice, "2": several choices, "3": one choice with pictures, "4": several choices with pictures. */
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

export const hasVoted = ({ joinStatus }: BallotVote) => joinStatus === '1'
