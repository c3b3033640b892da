/*
 * Records, uploads and plays one voice message for a form, and exposes its state as refs. A
 * recording goes from record to end and then to save, which uploads it and reports it through
 * onStored; showStored instead loads one that is already on the server. The variable file tells
 * which upload is current, and running holds the recording in progress. Call it within an effect
 * scope, since its clean-up hangs on that scope.
 */
import { getCurrentScope, onScopeDispose, ref, shallowRef } from 'vue'
import { isCancelledCall } from '@/api/failures'
import { deleteOss, listOssByIds, uploadToOss, type UploadResult } from '@/api/oss'
import { createUserCheck } from '@/api/token'
import { toCountdown } from '@/composables/useCountdown'
import { useRetryAfterLogin } from '@/composables/useRetryAfterLogin'
import { closeModals, pageDialogs, toast } from '@/platform/dialogs'
import { onPageHide } from '@/platform/pages'
import { recorder, type Recording } from '@/platform/recorder'
import { requestAudioPermission } from '@/utils/permissionUtil'

interface VoiceOptions {
  /** In seconds. */
  limit: () => number
  /**
   * Runs before each upload attempt, so it can come more than once for the same recording.
   */
  onRecordingEnd: (duration: string) => void
  onStored: (file: { duration: string, url: string, ossId: string }) => void
}

export function useVoice({ limit, onRecordingEnd, onStored }: VoiceOptions) {
  const { modal } = pageDialogs()
  // Empty as long as there is no voice message; record asks before replacing one when it isn't.
  const label = ref('')
  const clock = ref(toCountdown(0))
  const recording = ref(false)
  const playing = ref(false)
  const saving = ref(false)
  const source = shallowRef('')
  const player = new Audio()
  // isUnsent marks an upload that no sent form refers to yet. Only such a file is deleted from the
  // server by remove.
  let file: { ossId: string, isUnsent: boolean } | undefined
  let running: Recording | undefined
  let timer: ReturnType<typeof setInterval> | undefined

  function stopPlaying() {
    player.pause()
    playing.value = false
  }
  player.onended = stopPlaying

  function setSource(address: string) {
    // Blob addresses hold on to the recording's memory until they are revoked.
    if (source.value.startsWith('blob:')) URL.revokeObjectURL(source.value)
    source.value = address
  }

  async function showStored(ossId: string) {
    if (file?.ossId === ossId) return
    file = ossId ? { ossId, isUnsent: false } : undefined
    stopPlaying()
    setSource('')
    label.value = ossId ? '点击播放语音' : ''
    if (!ossId) return
    const answer = await listOssByIds(ossId).catch(() => undefined)
    // Another file may have become current during the request; its address mustn't be overwritten
    // by this late answer.
    if (file?.ossId === ossId) setSource(answer?.[0]?.url ?? '')
  }

  async function record() {
    if (!await requestAudioPermission()) return
    if (label.value && !(await modal({ title: '提示', text: '是否确认重新录音？' })).confirm) return
    stopPlaying()
    try {
      running = await (await recorder()).start()
    } catch (error) {
      console.warn('录音失败', (error as Error).name)
      return toast('录音失败，请检查麦克风权限')
    }
    const start = performance.now()
    clock.value = toCountdown(0)
    recording.value = true
    timer = setInterval(() => {
      // Measured from the start, not counted in ticks, as intervals can come late. With a limit of
      // 60, a tick at 61 seconds shows 60 and ends the recording.
      const seconds = Math.round((performance.now() - start) / 1000)
      clock.value = toCountdown(Math.min(seconds, limit()))
      if (seconds < limit()) return
      toast('已达到最大录音时长')
      void end()
    }, 1000)
  }

  // Hands the recording over once. The button, the time limit and the hiding of the page can all
  // end it, and whoever comes second gets undefined.
  function takeRecording() {
    const taken = running
    running = undefined
    clearInterval(timer)
    recording.value = false
    return taken
  }

  async function end() {
    const taken = takeRecording()
    if (!taken) return
    // The clock first moves after a second, so anything shorter is dropped here.
    if (clock.value === toCountdown(0)) {
      taken.cancel()
      return toast('录音时间太短')
    }
    const duration = clock.value
    saving.value = true
    const voice = await taken.stop().catch(() => undefined)
    saving.value = false
    if (voice) await save(voice, duration)
    else toast('录音失败，请重试')
  }

  const runAfterSignIn = useRetryAfterLogin()

  const scope = getCurrentScope()!
  const isWanted = () => scope.active
  onScopeDispose(() => closeModals(isWanted))
  async function wantsToUploadAgain(): Promise<boolean> {
    if (!isWanted()) return false
    // Taken before the question is shown: if another user signs in meanwhile, the recording isn't
    // uploaded under their account.
    const isSameUser = createUserCheck()
    const { confirm, isDismissed } = await modal({
      title: '上传录音失败', text: '请检查网络后重新上传，放弃后录音不会保留', confirmText: '重新上传', cancelText: '放弃', outlivesPage: true,
    }, isWanted)
    // The back button gives no answer. While the form is open, the app asks again, so that the recording isn't lost.
    return isSameUser() && (isDismissed ? wantsToUploadAgain() : confirm)
  }

  async function save(voice: File, duration: string): Promise<void> {
    onRecordingEnd(duration)
    saving.value = true
    try {
      const { ossId, url }: UploadResult = await uploadToOss(voice, { showFailToast: false })
      // A local copy serves for playing, so nothing has to be downloaded again.
      file = { ossId, isUnsent: true }
      label.value = duration
      setSource(URL.createObjectURL(voice))
      onStored({ duration, url, ossId })
      toast({ text: '录音已保存', icon: 'success' })
    } catch (error) {
      // The session has ended, so the user has to sign in before the upload.
      if (isCancelledCall(error)) return runAfterSignIn(() => save(voice, duration))
      console.warn('上传录音失败', error)
      if (await wantsToUploadAgain()) await save(voice, duration)
    } finally {
      saving.value = false
    }
  }

  async function play() {
    if (playing.value) return stopPlaying()
    if (!source.value) return toast('没有可播放的录音')
    player.src = source.value
    playing.value = true
    await player.play().catch(() => {
      stopPlaying()
      toast('录音无效，请重新录制')
    })
  }

  async function remove() {
    if (!(await modal({ title: '确认删除', text: '确定删除当前录音吗？' })).confirm) return false
    // Remembered first, because showStored('') clears file at once.
    const deleted = file
    void showStored('')
    if (deleted?.isUnsent) deleteOss(deleted.ossId).then(() => toast('录音已删除'), () => {})
    return true
  }

  // Call this after the form has been sent; from then on remove leaves the upload on the server.
  const sent = () => void (file && (file.isUnsent = false))

  // Hiding the page ends a recording and keeps it, whereas disposing of the scope below throws it
  // away.
  onPageHide(() => {
    stopPlaying()
    void end()
  })
  onScopeDispose(() => {
    stopPlaying()
    takeRecording()?.cancel()
    setSource('')
  })

  return { label, clock, recording, playing, saving, showStored, record, end, play, remove, sent }
}
