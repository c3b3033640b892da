import type { HomeModule } from '@/api/homePage'

/** Turns an entry of the home configuration into the form that `handleMenuJump` needs. */
export const toMenuJump = ({ jumpType, routeAddress, enabled, id, originalId, appId, moduleName }: HomeModule) =>
  ({ jumpType, menuRoute: routeAddress, enabled, id, originalId, appId, menuName: moduleName })
