/*
 * Lets tests pay without WeChat: launching the mini program ends the trade in the sandbox instead.
 */
import { vi } from 'vitest'
import { wechat, type Wechat } from '@/platform/wechat'
import { endTrade } from '../sandbox/ground/payments'
import { sandbox } from './sandbox'

/**
 * A path with `reqsn=A1&x=2` ends trade `A1`.
 */
export const payInWechat = vi.fn(async ({ path }: { path?: string }) => endTrade(sandbox.world, /reqsn=(\w+)/.exec(path!)![1], true))
wechat.replace({ installed: async () => true, launchMiniProgram: payInWechat } as unknown as Wechat)
