let sounds: AudioContext | undefined
let playing: OscillatorNode[] = []

const duration = 10

/** A bell that repeats until somebody looks, ten seconds at most. Silent where the browser has no sound, or not yet. */
export function ring(): void {
  if (!('AudioContext' in globalThis)) return
  stopRinging()
  sounds ??= new AudioContext()
  void sounds.resume()
  const { currentTime, destination } = sounds
  playing = Array.from({ length: duration }, (_, second) => {
    const tone = new OscillatorNode(sounds!, { frequency: 880 })
    const volume = new GainNode(sounds!, { gain: 0.2 })
    volume.gain.setTargetAtTime(0, currentTime + second + 0.1, 0.08)
    tone.connect(volume).connect(destination)
    tone.start(currentTime + second)
    tone.stop(currentTime + second + 0.6)
    return tone
  })
}

export function stopRinging(): void {
  for (const tone of playing) tone.stop()
  playing = []
}
