/*
 * Runs the camera for a video element from mounting until the scope ends, and reports problems and
 * the state of the light as refs. Each opening first stops the stream before it.
 */
import { onMounted, onScopeDispose, ref, type Ref } from 'vue'
import { lifecycle } from '../lifecycle'

type Light = { torch?: boolean }

export function useCamera(video: Ref<HTMLVideoElement | null>) {
  const problem = ref('')
  const hasLight = ref(false)
  const lightOn = ref(false)
  let stream: MediaStream | undefined
  let closed = false

  function stop() {
    stream?.getTracks().forEach(track => track.stop())
    stream = undefined
  }

  async function open() {
    stop()
    problem.value = ''
    lightOn.value = false
    try {
      stream = await navigator.mediaDevices.getUserMedia({
        video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
      })
      // The scope may end while the user is still being asked for permission. Without this, the
      // camera would stay on.
      if (closed) return stop()
      hasLight.value = 'torch' in (stream.getVideoTracks()[0].getCapabilities?.() ?? {})
      video.value!.srcObject = stream
      await video.value!.play()
    } catch (error) {
      if (closed) return
      problem.value = (error as Error).name === 'NotAllowedError' ? '没有相机权限，请在系统设置中允许使用相机' : '没有可用的相机'
    }
  }
  onMounted(open)
  // Reopens after a problem or when the stream has ended, but leaves a working camera or a first
  // request alone.
  const stopListening = lifecycle.on('show', () => void ((problem.value || stream?.active === false) && open()))
  onScopeDispose(() => {
    closed = true
    stopListening()
    stop()
  })

  async function switchLight() {
    const torch = !lightOn.value
    // If the camera refuses, this rejects and `lightOn` keeps its value.
    await stream!.getVideoTracks()[0].applyConstraints({ advanced: [{ torch } as Light as MediaTrackConstraintSet] })
    lightOn.value = torch
  }

  return { problem, hasLight, lightOn, switchLight }
}
