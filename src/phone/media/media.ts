/*
 * Ties the media functions to one scope and its files, so that callers pass only their own
 * options. `ended` goes to what can outlast a call: players, recordings and the preview.
 */
import type { Files } from '../files/contract'
import type { Scope } from '../scope'
import { tapped } from '../tapped'
import type { Media } from './contract'
import { pickers } from './pick'
import { pictureInfo, saveToAlbum } from './pictures'
import { createPlayer } from './player'
import { createPlayList } from './playList'
import { record } from './record'

export const mediaFor = ({ ended }: Scope, files: Files): Media => ({
  createPlayer: (options) => createPlayer(files, ended, options),
  // Each list gets a player of its own, made without options; the given ones go to the list.
  createPlayList: (options) => createPlayList(createPlayer(files, ended), options),
  record: (options) => record(files, ended, options),
  ...pickers(files),
  saveToAlbum: (path) => saveToAlbum(files, path),
  // the widget is loaded when it is first needed
  preview: (addresses, start = 0) =>
    tapped(import('./preview'), ({ preview }) => preview(files, ended, addresses, start)),
  pictureInfo: (source) => pictureInfo(files, source),
})
