import { FADE, fadeAt } from './fade'
import { presetOf, RATE, recordingOf, zoneFor } from './presets'
import type { Note } from './requests'

/** Seconds in which a note ends, unless its preset rings on. */
const RELEASE = 0.05
/** What a slurred note leaves out of its recording, and how fast it comes in instead. */
const ATTACK = 0.1
const SLUR = 0.015
/** Slow enough that silence doesn't begin with a crack. */
const CUT = 0.02

/** Plays notes of presets at exact times of the audio clock. */
export class Sampler {
  private playing = new Set<AudioBufferSourceNode>()
  private group?: GainNode

  constructor(private output: { context: BaseAudioContext; input: AudioNode }) {}

  /** A time that has passed means now. A preset that isn't loaded yet stays silent. */
  play({ preset: name, pitch, seconds, volume, isSlurred }: Note, at: number) {
    const preset = presetOf(name)
    const buffer = recordingOf(name)
    if (!preset || !buffer) return

    const { context, input } = this.output
    const begin = Math.max(at, context.currentTime)
    const end = begin + seconds
    const { fades, release = RELEASE } = preset

    const level = new GainNode(context)
    level.gain.setValueAtTime(isSlurred ? 0 : volume, begin)
    if (isSlurred) level.gain.linearRampToValueAtTime(volume, begin + SLUR)
    if (fades) {
      for (const [after, share] of FADE)
        if (after && after < seconds) level.gain.linearRampToValueAtTime(share * volume, begin + after)
      level.gain.linearRampToValueAtTime(fadeAt(seconds) * volume, end)
    }
    level.gain.setTargetAtTime(0, end, release / 5)

    const zone = zoneFor(preset, pitch)
    const from = zone.start / RATE + (isSlurred ? ATTACK : 0)
    const source = new AudioBufferSourceNode(context, {
      buffer,
      playbackRate: 2 ** ((100 * pitch - zone.pitch) / 1200),
      loop: zone.loop !== undefined,
      loopStart: (zone.loop ?? 0) / RATE,
      loopEnd: zone.end / RATE,
    })
    if (source.loop) source.start(begin, from)
    else source.start(begin, from, zone.end / RATE - from)
    source.stop(end + release)

    this.group ??= this.join(input)
    source.connect(level).connect(this.group)
    this.playing.add(source)
    source.onended = () => {
      this.playing.delete(source)
      level.disconnect()
    }
  }

  /** Silences what sounds and drops what is queued. */
  stop() {
    const { currentTime } = this.output.context
    this.group?.gain.setTargetAtTime(0, currentTime, CUT / 5)
    this.group = undefined
    for (const source of this.playing) source.stop(currentTime + CUT)
  }

  private join(input: AudioNode) {
    const group = new GainNode(this.output.context)
    group.connect(input)
    return group
  }
}
