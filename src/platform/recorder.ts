import { defineService } from './service'

export interface Recording {
  stop: () => Promise<File>
  cancel: () => void
}

interface Recorder {
  start: () => Promise<Recording>
}

const voice = { channelCount: 1, sampleRate: 16000, echoCancellation: true, noiseSuppression: true }

async function start(): Promise<Recording> {
  // The encoder loads first, because without it the recording would be lost.
  const toMp3 = await (await import('./mp3')).loadEncoder()
  const stream = await navigator.mediaDevices.getUserMedia({ audio: voice })
  const recorder = new MediaRecorder(stream, { audioBitsPerSecond: 48000 })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => void pieces.push(data)
  const ended = new Promise<Blob>((resolve) => {
    recorder.onstop = () => {
      stream.getTracks().forEach(track => track.stop())
      resolve(new Blob(pieces))
    }
  })
  recorder.start(1000)
  const end = () => {
    if (recorder.state !== 'inactive') recorder.stop()
    return ended
  }
  return { stop: async () => toMp3(await end()), cancel: () => void end() }
}

export const recorder = defineService<Recorder>(() => ({ start }))
