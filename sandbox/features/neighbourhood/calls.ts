/*
 * Declares what the neighbourhood requests send and what their answers contain, covering
 * second-hand goods, mutual help, interest groups, corner shops and the user's chosen
 * neighbourhoods. Each key joins the HTTP method and the path, with :id standing for a value in
 * the path. Paged requests spread pageFields into their query and add their own filters. An entry
 * with an empty object declares no query, body or answer; what it acts on is named by the path
 * alone.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * The one body for both publishing and editing goods, so a field added here is accepted by both
 * requests. It carries id in either case; the PUT entry differs only in being marked wholeRecord.
 * The fields answered are listed separately in each GET entry, so a new field that should also be
 * shown has to be added there as well. Of those entries only myList names refuseReason.
 */
const resaleGoods = {
  id: 'id', userId: 'id', neighborhoodId: 'id', categoryId: 'id', categoryName: 'text', title: 'text', description: 'text',
  contactPerson: 'text', contactPhone: 'text', goodsImages: 'text', goodsImagesUrl: 'text', goodsTags: 'text', goodsTagsTemp: 'text',
  price: 'number', remark: 'text', goodsStatus: 'text', approvalStatus: 'text',
} as const

/**
 * Shared by the four lists of help requests and extended by the detail entry, which adds the
 * helper and the times of acceptance and completion. A name added here is therefore expected in
 * all five answers. The comment lists do not use it, as their rows describe a comment, with the
 * help request's own author and text under names starting with help.
 */
const help = `id userId nickName avatar content createTime rewardIntegral helpStatus approvalStatus mediaFileUrl isLiked isCollected`
/**
 * Used for the two topic lists. The detail entry spells out its own names because its handler
 * sends the author's picture as avatarUrl instead of avatar.
 */
const topic = 'id communityGroupId groupName userName avatar content mediaFileUrl isLiked'

/**
 * Under /app/communityGroup the path does not tell groups and topics apart: list, :id and the
 * plain POST deal with topics, while queryGroupPageList and getGroupInfo deal with the groups.
 * DELETE deleteGroupDel ends the caller's own membership and leaves the group in place. Entries
 * answering 'success message' can report a refused text in a normal answer, as the handlers for
 * topics and comments do, so a caller has to look at success even when the request itself went
 * through. The shop list is the only entry marked ordered.
 */
export const calls: Calls = {
  'GET /app/resaleGoods/queryGoodsCategoryList': { answer: 'id categoryName coverImageUrl' },
  'GET /app/resaleGoods/list': {
    query: { ...pageFields, categoryId: 'id', title: 'text', goodsStatus: 'text', neighborhoodId: 'id' },
    answer: 'id title price goodsTags goodsImagesUrl',
  },
  'GET /app/resaleGoods/myList': {
    query: { ...pageFields, categoryId: 'id', title: 'text' },
    answer: `id userId contactPerson contactPhone title price goodsTags description remark neighborhoodId categoryId categoryName
      goodsStatus approvalStatus goodsImages goodsImagesUrl refuseReason`,
  },
  'GET /app/resaleGoods/:id': {
    answer: `id userId contactPerson contactPhone title price goodsTags description remark neighborhoodId categoryId categoryName
      goodsStatus approvalStatus goodsImages goodsImagesUrl`,
  },
  'POST /app/resaleGoods': { body: resaleGoods },
  'PUT /app/resaleGoods': { body: resaleGoods, wholeRecord: true },

  'GET /app/neighborhoodHelp/list': { query: { ...pageFields, neighborhoodId: 'id', content: 'text', orderByLike: 'flag' }, answer: help },
  'GET /app/neighborhoodHelp/myList': { query: { ...pageFields, helpStatus: 'text' }, answer: help },
  'GET /app/neighborhoodHelp/myHelpList': { query: pageFields, answer: help },
  'GET /app/neighborhoodHelp/myCollectList': { query: pageFields, answer: help },
  'GET /app/neighborhoodHelp/myCommentList': {
    query: pageFields,
    answer: 'id helpId nickName avatar content approvalStatus createTime helpAvatar helpNickName helpContent',
  },
  'GET /app/neighborhoodHelp/comment/list': {
    query: { ...pageFields, helpId: 'id' },
    answer: 'id helpId userId nickName avatar content approvalStatus createTime',
  },
  'GET /app/neighborhoodHelp/:id': {
    answer: `${help} helpUserId acceptTime completeTime helperNickName`,
  },
  'POST /app/neighborhoodHelp': {
    body: { content: 'text', mediaFile: 'text', rewardIntegral: 'text', phone: 'text', secretInfo: 'text', neighborhoodId: 'id' },
    answer: 'success message',
  },
  'POST /app/neighborhoodHelp/like': { body: { helpId: 'id' } },
  'DELETE /app/neighborhoodHelp/like/:id': {},
  'POST /app/neighborhoodHelp/collect': { body: { helpId: 'id' } },
  'DELETE /app/neighborhoodHelp/collect/:id': {},
  'POST /app/neighborhoodHelp/accept/:id': {},
  'POST /app/neighborhoodHelp/complete/:id': {},
  'POST /app/neighborhoodHelp/cancelByPublisher/:id': { body: { cancelReason: 'text' } },
  'POST /app/neighborhoodHelp/cancelByHelper/:id': { body: { cancelReason: 'text' } },
  'POST /app/neighborhoodHelp/deleteByUser/:id': {},

  'GET /app/communityGroup/queryGroupPageList': {
    query: { ...pageFields, communityId: 'id' },
    answer: 'id groupName coverImageUrl memberCount topicCount',
  },
  'GET /app/communityGroup/getGroupInfo/:id': { answer: 'id groupName isJoined coverImageUrl memberCount topicCount approvalStatus' },
  'GET /app/communityGroup/queryJoinGroupList': { query: { communityId: 'id' }, answer: 'communityGroupId groupName' },
  'POST /app/communityGroup/joinCommunityGroup': { body: { communityGroupId: 'id' } },
  'DELETE /app/communityGroup/deleteGroupDel/:id': {},
  'GET /app/communityGroup/list': {
    query: { ...pageFields, communityId: 'id', communityGroupId: 'id', myJoin: 'flag', groupName: 'text' },
    answer: topic,
  },
  'GET /app/communityGroup/myTopicList': { query: pageFields, answer: topic },
  'GET /app/communityGroup/myCommentList': {
    query: pageFields,
    answer: 'id topicId nickName avatar content isLiked approvalStatus topicAvatar topicNickName topicContent',
  },
  'GET /app/communityGroup/comment/list': {
    query: { ...pageFields, topicId: 'id' },
    answer: 'id topicId nickName avatar content isLiked',
  },
  'GET /app/communityGroup/:id': {
    answer: 'communityGroupId userName content mediaFileUrl isLiked avatarUrl',
  },
  'POST /app/communityGroup': {
    body: { communityGroupId: 'text', groupName: 'text', mediaFile: 'text', content: 'text', remark: 'text' },
    answer: 'success message',
  },
  'POST /app/communityGroup/like': { body: { topicId: 'id' } },
  'DELETE /app/communityGroup/like/:id': {},
  'POST /app/communityGroup/comment': { body: { topicId: 'id', content: 'text' }, answer: 'success message' },
  'POST /app/communityGroup/comment/like': { body: { commentId: 'id' } },
  'DELETE /app/communityGroup/comment/like/:id': {},

  'GET /app/neighborhoodCornerShop/list': {
    query: { ...pageFields, longitude: 'any', latitude: 'any', areaCode: 'text', shopName: 'text', categoryId: 'id' },
    answer: 'id shopName coverImageUrl avgRating totalRank address',
    ordered: true,
  },
  'GET /app/neighborhoodCornerShop/category/list': {
    query: { longitude: 'any', latitude: 'any', enabled: 'text' },
    answer: 'id categoryName',
  },
  'GET /app/neighborhoodCornerShop/rating/list': {
    query: { ...pageFields, shopId: 'id' },
    answer: 'id shopId rating content createTime nickName avatar mediaFileUrl',
  },
  'GET /app/neighborhoodCornerShop/rating/myList': {
    query: pageFields,
    answer: 'id shopId rating content createTime nickName avatar mediaFileUrl shopName coverImage',
  },
  'GET /app/neighborhoodCornerShop/:id': {
    answer: 'id shopName phone address coverImageUrl mediaFileUrl avgRating totalRank',
  },
  'POST /app/neighborhoodCornerShop/rating': {
    body: { rating: 'number', content: 'text', mediaFile: 'text', shopId: 'id' },
    answer: 'success message',
  },
  'DELETE /app/neighborhoodCornerShop/rating/:id': {},

  'GET /app/userNeighborhood/list': { answer: 'id neighborhoodId communityName areaCode' },
  'GET /app/userNeighborhood/getNeighborhoodsByDistance': {
    query: { longitude: 'number', latitude: 'number', areaCode: 'text' },
    answer: 'id communityName areaCode',
  },
  'POST /app/userNeighborhood/bind/:id': {},
  'DELETE /app/userNeighborhood/unbind/:id': {},
}
