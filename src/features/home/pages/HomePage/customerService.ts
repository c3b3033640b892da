import { envConfig } from '@/envConfig'
import { openWecomService } from '@/services/links/wechat'

/** `openWecomService` has already told the user about a failure. */
export const openCustomerService = () => openWecomService(envConfig.SERVICE_CHAT).catch(() => {})
