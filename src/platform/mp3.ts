/** The encoder LAME stays a separate file because of its licence (LGPL). */
import { createEncoder } from 'wasm-media-encoders/esnext'
import lame from 'wasm-media-encoders/wasm/mp3?url'
import { wait } from './timers'

const sampleRate = 16000

export async function loadEncoder() {
  const encoder = await createEncoder('audio/mpeg', lame)

  return async function toMp3(recorded: Blob) {
    const sound = await new OfflineAudioContext(1, 1, sampleRate).decodeAudioData(await recorded.arrayBuffer())
    const samples = sound.getChannelData(0)
    const pieces: BlobPart[] = []
    encoder.configure({ channels: 1, sampleRate, bitrate: 48 })
    // The sound is encoded one second at a time, so that the app doesn't hang.
    for (let start = 0; start < samples.length; start += sampleRate) {
      pieces.push(encoder.encode([samples.subarray(start, start + sampleRate)]).slice())
      await wait(0)
    }
    return new File([...pieces, encoder.finalize().slice()], 'voice.mp3', { type: 'audio/mpeg' })
  }
}
