/*
 * Builds one function for each push command from a table of option names. A call waits for the
 * push client, turns its positional values into named options and runs the command under the same
 * name.
 */
import { pushClient } from '@/platform/push'

const commands = {
  stopPush: [],
  resumePush: [],
  isPushStopped: [],
  addTags: ['sequence', 'tags'],
  deleteTags: ['sequence', 'tags'],
  setTags: ['sequence', 'tags'],
  clearTags: ['sequence'],
  getAllTags: ['sequence'],
  checkTagBindState: ['sequence', 'tag'],
  setAlias: ['sequence', 'alias'],
  deleteAlias: ['sequence'],
  getAlias: ['sequence'],
  setMobileNumber: ['sequence', 'mobileNumber'],
  clearAllNotifications: [],
  clearNotificationById: ['id'],
  setMaxNotificationNumber: ['count'],
  requestPermission: [],
  checkPermission: [],
  openNotificationSettings: [],
  onResume: [],
  onPause: [],
  onKillProcess: [],
  onFragmentResume: ['name'],
  onFragmentPause: ['name'],
  setSmartPushEnable: ['enabled'],
  setDataInsightsEnable: ['enabled'],
  setGeofenceEnable: ['enabled'],
} satisfies Record<string, string[]>

/**
 * `Object.fromEntries` loses the names of the keys, so the cast below restores them; the values
 * themselves stay unchecked.
 */
type Commands = Record<keyof typeof commands, (...values: unknown[]) => Promise<unknown>>

/**
 * The order in the table decides which value gets which name: `setAlias(3, 'u7')` sends `{
 * sequence: 3, alias: 'u7' }`. A value left out becomes undefined, and surplus ones are dropped.
 */
const toOptions = (names: string[], values: unknown[]) => Object.fromEntries(names.map((name, index) => [name, values[index]]))

export const pushCommands = Object.fromEntries(Object.entries(commands).map(([name, names]) =>
  [name, async (...values: unknown[]) => (await pushClient()).run(name, toOptions(names, values))])) as Commands
