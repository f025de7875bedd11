import { storage, webviews, type WebviewApp } from '@/phone'
import { getTrainOptionStorage } from '../files/trainIndexStorage'

const tool = (app: WebviewApp, id: string) =>
  webviews.create(app, id, {
    popGesture: 'none',
    width: '100%',
    height: '100%',
    statusbar: { background: '#fff' },
  })

/** These two don't show the view that they make. */
export const getTunerWebview = () => tool('tuner', 'TUNER_WEBVIEW')
export const getNoiseDetectWebview = () => tool('noiseDetect', 'NOISE_DETECT_WEBVIEW')

/** Opens the tuner for the chosen instrument. */
export async function toTuner() {
  const { instrumentName: instrument } = await getTrainOptionStorage()
  storage.set('HYBRID_TUNNER_PARAMS', { metroType: 'tuner-mode', instrument })
  getTunerWebview().show()
}

function showMetronome(metroType: string) {
  storage.set('HYBRID_TUNNER_PARAMS', { metroType })
  tool('metronome', 'METRO_WEBVIEW').show()
}
export const toMetronome = () => showMetronome('metro')
/** The same page, as a meter for any note that sounds. */
export const toPitchMeter = () => showMetronome('follow-pitch')

export const toDetect = () => getNoiseDetectWebview().show()
