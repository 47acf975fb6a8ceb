import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { IDENTITY } from '@/core/data/outside'
import { useNotebook } from '@/core/look/notebook'
import { type MapTile, type MapView, TILE_SIZE, tileUrl } from './map'

/** A browser gives its own name. With headers, even none, it would fetch each picture by script. */
const TILE_HEADERS = Object.keys(IDENTITY).length > 0 ? IDENTITY : undefined

const nameOf = ({ z, x, y }: MapTile) => `${z}/${x}/${y}`

/** Which pictures of the map couldn't be had. Those that came later, or are out of view, don't count. */
export function useTiles(view: MapView | null) {
  const [failed, setFailed] = useState<ReadonlySet<string>>(new Set())
  const mark = (tile: MapTile, isLost: boolean) => {
    if (failed.has(nameOf(tile)) === isLost) return
    setFailed((before) => {
      const names = new Set(before)
      if (isLost) names.add(nameOf(tile))
      else names.delete(nameOf(tile))
      return names
    })
  }
  const tiles = view?.tiles ?? []
  return { tiles, mark, offline: tiles.length > 0 && tiles.every((tile) => failed.has(nameOf(tile))) }
}

/** The ground of a map. A picture stays where it is while the view grows around it. */
export function MapTiles({ tiles, mark }: Pick<ReturnType<typeof useTiles>, 'tiles' | 'mark'>) {
  // The pictures are as bright as day.
  const opacity = useNotebook().isNight ? 0.82 : 1
  return tiles.map((tile) => (
    <Image
      key={nameOf(tile)}
      source={{ uri: tileUrl(tile), headers: TILE_HEADERS }}
      cachePolicy="disk"
      contentFit="cover"
      transition={120}
      accessible={false}
      onLoad={() => mark(tile, false)}
      onError={() => mark(tile, true)}
      style={[styles.tile, { left: tile.left, top: tile.top, opacity }]}
    />
  ))
}

const styles = StyleSheet.create({ tile: { position: 'absolute', width: TILE_SIZE, height: TILE_SIZE } })
