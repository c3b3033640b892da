/*
 * Maps the page addresses of the assistant and chat to their screens and titles. `satisfies`
 * checks the entries against FeatureRoutes but keeps the exact keys and values in the type.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const assistant = {
  'pagesSub/aiCorvi/shareView': { screen: 'SharedConversation', title: 'Davelo', customNavBar: true },
  'pagesSub/aiCorvi/aiCorvi': { screen: 'AssistantPage', title: 'CorviAI', customNavBar: true },
  'pagesSub/chat/chat': { screen: 'chat/ChatPage', title: '聊一聊', customNavBar: true },
  'pagesSub/chat/chat-list': { screen: 'chat/ChatList', title: '聊一聊' },
  'pagesSub/aiChatbot/aiChatbot': { screen: 'KnowledgeChat', title: '边问边办' },
  'pagesSub/aiCorvi/ai-address-add': { screen: 'AssistantAddress', title: '新增地址' },
} satisfies FeatureRoutes
