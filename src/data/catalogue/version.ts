/** The built-in copy of the score store's version file. */

interface UpdateRecord {
  version: string
  latestVersion: string
  strongUpDate: boolean
  releaseDate: string
  artistName: string
  bundleId: string
  downloadUrl: string
  trackName: string
  releaseNotes: string
}
interface ResourceRow {
  downloadFlag: string
  resName: string
  resType: 'json' | 'zip' | 'tone'
  resUrl: string
  resVer: string
}
/**
 * The rows lie one step deeper than the name suggests, at `resourceList.resourceList`, beside the
 * version of the whole package. Versions are texts throughout.
 */
export interface VersionRecord {
  tolvConfigDataVer: { iOS: UpdateRecord; android: UpdateRecord }
  tolvCampConfigDataVer: { iOS: UpdateRecord; android: UpdateRecord }
  resourceList: { packageVer: string; resourceList: ResourceRow[] }
}

const bothSystems = (version: string, latestVersion: string, trackName: string) => {
  const record: UpdateRecord = {
    version,
    latestVersion,
    strongUpDate: true,
    releaseDate: '2019-09-23T00:43:29Z',
    artistName: 'Vexa',
    bundleId: 'app.vexa.practice',
    downloadUrl: '',
    trackName,
    releaseNotes: '',
  }
  // Two copies, so that a change to the record of one system does not reach the other.
  return { iOS: { ...record }, android: { ...record } }
}

/** Name and version of every file; what else a row holds follows from the ending. */
const FILES = `musicTotal.json 8, Contrabass.json 1, ClassicalGuitar.json 1, Percussion.json 2, Viola.json 1, Piano.json 4,
Trombone.json 17, Violin.json 14, Viola.json 1, Contrabass.json 1, Trombone.tone 3, Violin.tone 4, Saxophone.json 18,
TenorSaxophone.json 2, Saxophone.tone 3, TenorSaxophone.tone 1, Clarinet.json 9, Clarinet.tone 3, Horn.json 16, Horn.tone 3,
Flute.json 18, Flute.tone 3, Cello.json 34, Cello.tone 3, Trumpet.json 11, Trumpet.tone 2, Bassoon.json 6, Bassoon.tone 2,
Euphonium.json 5, Euphonium.tone 1, Oboe.json 4, Oboe.tone 2, Tuba.json 4, Tuba.tone 3, TromboneHP.zip 1, HornHP.zip 1,
OboeHP.zip 1, FluteHP.zip 1, ClarinetHP.zip 1, BassoonHP.zip 1, SaxophoneHP.zip 1, TenorSaxophoneHP.zip 1, TrumpetHP.zip 1,
EuphoniumHP.zip 2, TubaHP.zip 1, ViolinHP.zip 1`
/**
 * Keyed by file ending. A new kind of file needs a folder here and its ending in `resType`, or its
 * rows get no `resUrl`.
 */
const FOLDERS = { json: 'musicJSON/', tone: 'tone/', zip: 'musicHP/' }

export const builtInVersion: VersionRecord = {
  tolvConfigDataVer: bothSystems('1.2.47', '1.2.52', 'Vexa陪练'),
  tolvCampConfigDataVer: bothSystems('1.0.0', '1.0.8', 'Vexa训练营'),
  resourceList: {
    packageVer: '146',
    resourceList: FILES.split(/,\s+/).map((file) => {
      // The list is cut at a comma with any white space after it, so it may wrap over lines, but
      // every comma needs a space or a line break behind it. "TromboneHP.zip 1" becomes a zip row
      // in "musicHP/" with version "1" and flag "0"; "musicTotal.json 8" gets "musicJSON/" and
      // flag "1".
      const [resName = '', resVer = ''] = file.split(' ')
      // The cast checks nothing, and the ending is the part after the first dot, so a resource
      // name may hold only one.
      const resType = resName.split('.')[1] as ResourceRow['resType']
      return { downloadFlag: resType === 'json' ? '1' : '0', resName, resType, resUrl: FOLDERS[resType], resVer }
    }),
  },
}
