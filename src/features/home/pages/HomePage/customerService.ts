import { envConfig } from '@/envConfig'
import { openWecomService } from '@/services/links/wechat'

/** `openWecomService` shows a failure by itself. */
export const openCustomerService = () => openWecomService(envConfig.SERVICE_CHAT).catch(() => {})
