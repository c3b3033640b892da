/** The phone's microphone. A browser, and the web view of a phone, record by themselves. */
import { defineService } from './service'

export interface Recording {
  /** Ends it and answers what was said. */
  stop: () => Promise<Blob>
  /** Ends it and keeps nothing. */
  cancel: () => void
}

interface Recorder {
  /** Rejects when there is no microphone, or none that the app may use. */
  start: () => Promise<Recording>
}

const voice = { channelCount: 1, sampleRate: 16000, echoCancellation: true, noiseSuppression: true }
/** What the most players know comes first. */
const formats = ['audio/mp4', 'audio/webm;codecs=opus', 'audio/ogg;codecs=opus']

async function start(): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: voice })
  const mimeType = formats.find(format => MediaRecorder.isTypeSupported(format))
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: 48000 })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => void pieces.push(data)
  const ended = new Promise<Blob>((resolve) => {
    recorder.onstop = () => {
      stream.getTracks().forEach(track => track.stop())
      resolve(new Blob(pieces, { type: recorder.mimeType.split(';')[0] }))
    }
  })
  recorder.start(1000)
  const stop = () => {
    if (recorder.state !== 'inactive') recorder.stop()
    return ended
  }
  return { stop, cancel: () => void stop() }
}

export const recorder = defineService<Recorder>(() => ({ start }))
