import type { BuildingNode } from '../../src/features/houses/api/houseBinding.ts'
import type { Sandbox } from '../http.ts'
import { perWorld } from '../world.ts'

interface Node extends BuildingNode {
  id: string
  communityId: string
  /** For a building, this is "0". */
  parentId: string
  /** The full name, such as 3幢1单元1202室. */
  door: string
}

const floors = Array.from({ length: 12 }, (_, floor) => floor + 1)
const rooms = floors.flatMap(floor => [`${floor}01室`, `${floor}02室`, `${floor}03室`])
const units = ['1单元', '2单元']
const plan: [name: string, units: string[]][] = [
  ['1幢', []], ['2幢', units], ['3幢', units], ['5幢', []], ['6幢', units], ['7幢', units], ['8幢', units],
]

/** The id of a user's room is its `houseId`. */
export const buildingsOf = perWorld((world) => {
  const nodes: Node[] = []
  function add(communityId: string, name: string, parent?: Node, hasChildren = false) {
    const door = `${parent?.door ?? ''}${name}`
    const house = world.houses.find(house => house.communityId === communityId && house.doorNumber === door)
    const id = String(house?.houseId ?? 1000 + nodes.length)
    const node = { id, name, hasChildren, communityId, parentId: parent?.id ?? '0', door }
    nodes.push(node)
    return node
  }
  for (const { id } of world.communities) {
    const communityId = String(id)
    for (const [name, unitNames] of plan) {
      const building = add(communityId, name, undefined, true)
      const entrances = unitNames.length ? unitNames.map(unit => add(communityId, unit, building, true)) : [building]
      for (const entrance of entrances) for (const room of rooms) add(communityId, room, entrance)
    }
  }
  return nodes
})

export function buildings({ world, get }: Sandbox) {
  get('/app/userHouseInfo/queryCommunityBuildingList', ({ query }) => buildingsOf(world)
    .filter(({ communityId, parentId }) => communityId === query.communityId && parentId === query.parentId)
    .map(({ id, name, hasChildren }) => ({ id, name, hasChildren })))
}
