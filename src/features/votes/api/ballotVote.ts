import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

export interface VoteItem {
  id: string
  content: string
  imageUrl?: string
  /** How many have chosen it, and their share of all votes in percent. */
  selectedCnt?: number
  rate?: number | string
}

/** A question on which a community votes. */
export interface BallotVote {
  id: string
  title: string
  introduction?: string
  startTime: string
  endTime: string
  /** 1 once the user has voted. */
  joinStatus: string
  /** HTML, as the property's editor wrote it. */
  description?: string
  /** One option or several; 3 and 4 are the same with pictures. Lists leave out this and what follows. */
  voteType?: string
  /** The most options that one may choose, where several may be chosen. */
  voteCnt?: number | null
  /** What the user has chosen. */
  selectedResult?: string[] | null
  voteItemList?: VoteItem[] | null
}

const url = '/app/ballotVoteConfig'

export const listBallotVotes = (params: PageRequest & { communityId: string }) => requestPage<BallotVote>({ url: `${url}/list`, params })
export const getBallotVote = (id: string) => requestRecord<BallotVote>({ url: path`/app/ballotVoteConfig/${id}` })
export const submitBallotVote = (data: { id: string, selectedResult: string[] }) => request({ url, method: 'post', data })

export const hasVoted = ({ joinStatus }: BallotVote) => joinStatus === '1'
