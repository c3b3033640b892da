/** The encoder LAME stays a separate file because of its licence (LGPL). */
import { createEncoder } from 'wasm-media-encoders/esnext'
import lame from 'wasm-media-encoders/wasm/mp3?url'

export async function loadEncoder() {
  const encoder = await createEncoder('audio/mpeg', lame)

  // All recordings share one encoder that `configure` sets anew, so each must end before the next
  // begins.
  return function beginMp3(sampleRate: number) {
    const pieces: BlobPart[] = []
    encoder.configure({ channels: 1, sampleRate, outputSampleRate: 16000, bitrate: 48 })
    return {
      // `slice()` copies the bytes, because the encoder's next call can overwrite the memory that
      // it returned.
      add: (samples: Float32Array) => void pieces.push(encoder.encode([samples]).slice()),
      end: () => new File([...pieces, encoder.finalize().slice()], 'voice.mp3', { type: 'audio/mpeg' }),
    }
  }
}
