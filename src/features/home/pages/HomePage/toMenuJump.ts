/*
 * Renames a home module's fields for a menu jump: `routeAddress` becomes `menuRoute`, and
 * `moduleName` becomes `menuName`.
 */
import type { HomeModule } from '@/api/homePage'

export const toMenuJump = ({ jumpType, routeAddress, enabled, id, originalId, appId, moduleName }: HomeModule) =>
  ({ jumpType, menuRoute: routeAddress, enabled, id, originalId, appId, menuName: moduleName })
