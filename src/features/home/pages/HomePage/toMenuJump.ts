import type { HomeModule } from '@/api/homePage'

/** An entry of the home configuration as `handleMenuJump` takes it. */
export const toMenuJump = ({ jumpType, routeAddress, enabled, id, originalId, appId, moduleName }: HomeModule) =>
  ({ jumpType, menuRoute: routeAddress, enabled, id, originalId, appId, menuName: moduleName })
