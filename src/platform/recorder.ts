import { defineService } from './service'
import { wait } from './timers'

export interface Recording {
  stop: () => Promise<File>
  cancel: () => void
}

interface Recorder {
  start: () => Promise<Recording>
}

const voice = { channelCount: 1, sampleRate: 16000, echoCancellation: true, noiseSuppression: true }
/** How many samples arrive at once. If the app is busy for longer than they last, some of them are lost. */
const bufferSize = 16384

/** Reads the microphone itself, because Safari can't decode the recordings of its own `MediaRecorder`. */
async function start(): Promise<Recording> {
  // The encoder loads first, because without it the recording would be lost.
  const beginMp3 = await (await import('./mp3')).loadEncoder()
  const stream = await navigator.mediaDevices.getUserMedia({ audio: voice })
  const context = new AudioContext()
  context.resume().catch(() => {}) // Safari may not start it by itself.
  const mp3 = beginMp3(context.sampleRate)
  const reader = context.createScriptProcessor(bufferSize, 1, 1)
  let hasSound = false
  reader.onaudioprocess = ({ inputBuffer }) => {
    hasSound = true
    mp3.add(inputBuffer.getChannelData(0))
  }
  context.createMediaStreamSource(stream).connect(reader).connect(context.destination)

  function cancel() {
    reader.onaudioprocess = null
    stream.getTracks().forEach(track => track.stop())
    void context.close()
  }
  return {
    async stop() {
      // The user's last word is still on its way.
      const last = new Promise(resolve => reader.addEventListener('audioprocess', resolve, { once: true }))
      await Promise.race([last, wait(1000)])
      cancel()
      if (!hasSound) throw new Error('the microphone has sent nothing')
      return mp3.end()
    },
    cancel,
  }
}

export const recorder = defineService<Recorder>(() => ({ start }))
