/*
 * Makes the chord questions from their table, with the maker that intervals share.
 */
import { qualityQuestions } from './qualityQuestions'
import { chord } from '../../shared/tables/chord'

export const createChordQuestion = qualityQuestions(chord, '和弦')
