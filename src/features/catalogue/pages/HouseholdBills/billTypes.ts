/*
 * Lists the kinds of household bills, each with a fixed id, a Chinese name to show and an icon
 * component. Code should compare the ids, not the names.
 */
import Building from '~icons/ph/buildings-fill'
import Drop from '~icons/ph/drop-fill'
import Flame from '~icons/ph/flame-fill'
import Lightning from '~icons/ph/lightning-fill'
import Video from '~icons/ph/video-camera-fill'
import Wifi from '~icons/ph/wifi-high-bold'

export const billTypes = [
  { id: 'water', name: '水费', icon: Drop },
  { id: 'electricity', name: '电费', icon: Lightning },
  { id: 'gas', name: '燃气费', icon: Flame },
  { id: 'property', name: '物业费', icon: Building },
  { id: 'internet', name: '宽带费', icon: Wifi },
  { id: 'tv', name: '有线电视', icon: Video },
]
