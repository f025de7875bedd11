import { qualityQuestions } from './qualityQuestions'
import { chord } from './tables/chord'

export const createChordQuestion = qualityQuestions(chord, '和弦')
