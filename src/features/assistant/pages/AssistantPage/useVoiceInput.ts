/*
 * Turns speech into text for the assistant while a button is held. A press asks for permission and
 * starts the recorder, a release stops it, and the recognised text is added to the input and sent.
 * The state goes from idle to recording to recognising and back, or straight back to idle if the
 * user cancels. Since starting takes time, isHeld and running are kept apart: the button can be
 * held before there is a recording.
 */
import { onScopeDispose, ref } from 'vue'
import { isCancelledCall } from '@/api/failures'
import { toCountdown } from '@/composables/useCountdown'
import { useRetryAfterLogin } from '@/composables/useRetryAfterLogin'
import { recogniseSpeech } from '@/features/assistant/api/assistant'
import { toast } from '@/platform/dialogs'
import { onPageHide } from '@/platform/pages'
import { recorder, type Recording } from '@/platform/recorder'
import { requestAudioPermission } from '@/utils/permissionUtil'
import { useAssistant } from './useConversation'

/** In seconds. */
const longestRecording = 60
const cancelDistance = 50

export function useVoiceInput() {
  const { id, input, currentIds, sendInput } = useAssistant()
  /** "common" is Mandarin, "mny" Minnan. */
  const language = ref('common')
  const state = ref<'idle' | 'recording' | 'recognising'>('idle')
  const isCancelled = ref(false)
  const clock = ref('')
  const runOnReturn = useRetryAfterLogin()
  let startY = 0
  let running: Recording | undefined
  let isHeld = false
  let timer: ReturnType<typeof setInterval> | undefined

  async function press({ clientY }: PointerEvent) {
    // The state is still idle while permission is being asked, so isHeld must also keep a second
    // press from starting another recorder.
    if (state.value !== 'idle' || isHeld) return
    isHeld = true
    isCancelled.value = false
    startY = clientY
    try {
      if (!await requestAudioPermission()) return void (isHeld = false)
      const started = await (await recorder()).start()
      // The user has released the button meanwhile, for example because the phone asked for permission.
      if (!isHeld) return started.cancel()
      running = started
    } catch (error) {
      isHeld = false
      console.warn('no microphone', (error as Error).name)
      return toast(navigator.mediaDevices ? '无法访问麦克风' : '您的设备不支持语音输入')
    }
    state.value = 'recording'
    const start = performance.now()
    const tick = () => {
      const seconds = (performance.now() - start) / 1000
      clock.value = toCountdown(seconds).slice(3)
      // The limit ends the recording as if the button had been released. When the finger is lifted
      // later, release finds no recording and does nothing.
      if (seconds >= longestRecording) void release()
    }
    tick()
    timer = setInterval(tick, 200)
  }

  // Sliding up cancels and sliding back undoes it: from 400, a finger at 349 has moved 51 pixels
  // and cancels, one at 350 doesn't.
  const move = ({ clientY }: PointerEvent) => void (isCancelled.value = startY - clientY > cancelDistance)

  async function release() {
    isHeld = false
    clearInterval(timer)
    const ended = running
    // Cleared before any wait, so a second release can't stop or recognise the same recording
    // again.
    running = undefined
    if (!ended) return
    if (isCancelled.value) {
      ended.cancel()
      state.value = 'idle'
      return toast('录音已取消')
    }
    state.value = 'recognising'
    await recogniseRecording(ended).finally(() => (state.value = 'idle'))
  }

  async function recogniseRecording(recording: Recording) {
    // Taken before the first wait, so the speech belongs to the conversation in which it was
    // recorded.
    const ids = currentIds()
    const voice = await recording.stop().catch(() => undefined)
    if (voice) await recognise(voice, ids)
    else toast('语音识别失败')
  }

  async function recognise(voice: File, ids: ReturnType<typeof currentIds>) {
    try {
      const text = await recogniseSpeech(voice, { ...ids, type: language.value })
      if (!text) return toast('识别失败')
      input.text += text
      // If another conversation is open by now, the text stays in the input and isn't sent there.
      if (id.value === ids.conversationId) await sendInput()
    } catch (error) {
      if (isCancelledCall(error)) runOnReturn(() => recognise(voice, ids))
      else toast(error instanceof SyntaxError ? '语音识别响应异常' : '网络请求失败')
    }
  }

  function cancel() {
    isCancelled.value = true
    void release()
  }
  // Speech that is already being recognised goes on, because running is empty by then.
  onPageHide(() => running && cancel())
  onScopeDispose(() => running?.cancel())

  return {
    language, state, isCancelled, clock, press, move, release, cancel,
    switchLanguage() {
      language.value = language.value === 'common' ? 'mny' : 'common'
      toast(language.value === 'mny' ? '已切换为闽南语模式' : '已切换为普通话模式')
    },
  }
}
export type VoiceInput = ReturnType<typeof useVoiceInput>
