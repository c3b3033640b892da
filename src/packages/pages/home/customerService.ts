import { openWecomService } from '@/utils/wechatUtils'

/** The platform's own conversation with customer service. */
export const openCustomerService = () => void openWecomService()
