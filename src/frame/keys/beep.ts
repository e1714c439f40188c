let sounds: AudioContext | undefined

/** Two low tones: something was not done. Silent where the browser has no sound, or not yet. */
export function beep(): void {
  if (!('AudioContext' in globalThis)) return
  sounds ??= new AudioContext()
  void sounds.resume()
  for (const start of [0, 0.18]) {
    const tone = new OscillatorNode(sounds, { type: 'square', frequency: 220 })
    tone.connect(new GainNode(sounds, { gain: 0.15 })).connect(sounds.destination)
    tone.start(sounds.currentTime + start)
    tone.stop(sounds.currentTime + start + 0.12)
  }
}
