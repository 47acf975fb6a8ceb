import { Image } from 'expo-image'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet } from 'react-native'
import { IDENTITY } from '@/core/data/outside'
import { useNotebook } from '@/core/look/notebook'
import { PICTURE_FADE_MS } from '@/platform/picture-fade'
import { type MapTile, type MapView, TILE_SIZE, tileUrl } from './map'

/** A browser gives its own name. With headers, even none, it would fetch each picture by script. */
const TILE_HEADERS = Object.keys(IDENTITY).length > 0 ? IDENTITY : undefined

const nameOf = ({ z, x, y }: MapTile) => `${z}/${x}/${y}`

/** Out of reach for a moment, as in a tunnel, a picture is tried again after this time. */
const AGAIN_MS = 30_000

/** The pictures of a view, and whether none of them can be had. */
export function useTiles(view: MapView | null) {
  const tiles = view?.tiles ?? []
  const [lost, setLost] = useState<ReadonlySet<string>>(new Set())
  const [tries, setTries] = useState<ReadonlyMap<string, number>>(new Map())

  const mark = (tile: MapTile, isLost: boolean) => {
    if (lost.has(nameOf(tile)) === isLost) return
    setLost((before) => {
      const names = new Set(before)
      if (isLost) names.add(nameOf(tile))
      else names.delete(nameOf(tile))
      return names
    })
  }

  const lacks = tiles.some((tile) => lost.has(nameOf(tile)))
  const tryAgain = useEffectEvent(() =>
    setTries((before) => {
      const more = new Map(before)
      for (const name of lost) more.set(name, (before.get(name) ?? 0) + 1)
      return more
    }),
  )
  useEffect(() => {
    if (!lacks) return
    const timer = setInterval(() => tryAgain(), AGAIN_MS)
    return () => clearInterval(timer)
  }, [lacks])

  return { tiles, mark, tries, offline: tiles.length > 0 && tiles.every((tile) => lost.has(nameOf(tile))) }
}

/** The ground of a map. A picture stays where it is while the view grows around it. */
export function MapTiles({ tiles, mark, tries }: Omit<ReturnType<typeof useTiles>, 'offline'>) {
  // The pictures are as bright as day.
  const opacity = useNotebook().isNight ? 0.82 : 1
  return tiles.map((tile) => (
    <Image
      key={`${nameOf(tile)} ${tries.get(nameOf(tile)) ?? 0}`}
      source={{ uri: tileUrl(tile), headers: TILE_HEADERS }}
      cachePolicy="disk"
      contentFit="cover"
      transition={PICTURE_FADE_MS}
      accessible={false}
      onLoad={() => mark(tile, false)}
      onError={() => mark(tile, true)}
      style={[styles.tile, { left: tile.left, top: tile.top, opacity }]}
    />
  ))
}

const styles = StyleSheet.create({ tile: { position: 'absolute', width: TILE_SIZE, height: TILE_SIZE } })
