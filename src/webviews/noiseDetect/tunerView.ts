import { storage, webviews } from '@/phone'

const getTunerWebview = () =>
  webviews.create('tuner', 'TUNER_WEBVIEW', {
    popGesture: 'none',
    width: '100%',
    height: '100%',
    statusbar: { background: '#fff' },
  })

/** Opens the tuner for the chosen instrument, or for none. */
export function showTuner() {
  const position = storage.get('trainIndex')
  const instrument = position ? position.instrumentName : ''
  // before the view is there: its page reads it as soon as it starts
  storage.set('HYBRID_TUNNER_PARAMS', { metroType: 'tuner-mode', instrument })
  getTunerWebview().show()
}
