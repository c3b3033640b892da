import { envConfig } from '@/envConfig'
import { openWecomService } from '@/services/links/wechat'

/** The platform's own conversation with customer service; what hinders it has been told. */
export const openCustomerService = () => openWecomService(envConfig.SERVICE_CHAT).catch(() => {})
