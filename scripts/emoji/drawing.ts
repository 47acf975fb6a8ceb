import { Resvg } from '@resvg/resvg-js'

/**
 * How some of a drawing's parts stand at one moment. Poses are given outermost first; a part named by several takes them
 * all. Lengths are in the drawing's own 128 units, turns in degrees.
 */
export type Pose = {
  /** The parts by their place in the drawing; every part when left out. */
  parts?: number[]
  /** Only what of these parts lies inside this polygon ("x,y x,y …"): two eyes are often one part. */
  within?: string
  /** The point that turning, growing and leaning leave where it is. */
  about?: [x: number, y: number]
  x?: number
  y?: number
  turn?: number
  grow?: number | [x: number, y: number]
  lean?: number
  /** 0 is gone, 1 is there. */
  shown?: number
}

export type Drawing = { defs: string; parts: string[] }

/** Kept free around the drawing, for what swings or swells. */
const ROOM = 6

const SHAPE = /^(path|circle|ellipse|rect|polygon|polyline|line)$/
const KEPT_APART = /^(defs|clipPath|mask|linearGradient|radialGradient|filter)$/

/**
 * Takes an SVG body apart into the shapes it draws, each wrapped in the groups it stood in, so that a group's clip moves
 * along with the shape. `without` leaves out parts by their place.
 */
export function takeApart(body: string, without: number[] = []): Drawing {
  const parts: string[] = []
  const groups: string[] = []
  let defs = ''
  let at = 0
  while (at < body.length) {
    const tag = /^<(\/?)([a-zA-Z]+)[^>]*?(\/?)>/.exec(body.slice(at))
    if (!tag) throw new Error(`Not a tag: ${body.slice(at, at + 40)}`)
    const [text, closing, name = '', single] = tag
    if (closing) {
      groups.pop()
      at += text.length
    } else if (name === 'g' || name === 'svg') {
      groups.push(text)
      at += text.length
    } else {
      const end = single ? at + text.length : body.indexOf(`</${name}>`, at) + name.length + 3
      const whole = body.slice(at, end)
      if (KEPT_APART.test(name)) defs += whole
      else if (SHAPE.test(name)) parts.push(groups.join('') + whole + '</g>'.repeat(groups.length))
      else throw new Error(`Unknown element ${name}`)
      at = end
    }
  }
  return { defs, parts: parts.filter((_, i) => !without.includes(i)) }
}

function wrap(content: string, pose: Pose): string {
  const [cx, cy] = pose.about ?? [64, 64]
  const [gx, gy] = typeof pose.grow === 'object' ? pose.grow : [pose.grow ?? 1, pose.grow ?? 1]
  const move = [
    `translate(${cx + (pose.x ?? 0)} ${cy + (pose.y ?? 0)})`,
    pose.turn ? `rotate(${pose.turn})` : '',
    pose.lean ? `skewX(${pose.lean})` : '',
    `scale(${gx} ${gy})`,
    `translate(${-cx} ${-cy})`,
  ].join(' ')
  const shown = Math.max(0, Math.min(1, pose.shown ?? 1))
  return `<g transform="${move}"${shown < 1 ? ` opacity="${shown}"` : ''}>${content}</g>`
}

/** The drawing as a PNG of `size` pixels, with the poses taken. */
export function draw({ defs, parts }: Drawing, poses: Pose[], size: number): Buffer {
  const areas = [...new Set(poses.flatMap((pose) => pose.within ?? []))]
  const clips = areas.map((points, i) => `<clipPath id="in${i}"><polygon points="${points}"/></clipPath>`)
  let drawn = ''
  parts.forEach((part, place) => {
    const mine = poses.filter((pose) => !pose.parts || pose.parts.includes(place))
    const cut = areas.filter((area) => mine.some((pose) => pose.within === area))
    const posed = (content: string, area?: string) =>
      mine.filter((pose) => !pose.within || pose.within === area).reduceRight(wrap, content)
    if (cut.length > 0) {
      const holes = cut.map((area) => `M${area.replaceAll(' ', 'L')}Z`).join('')
      clips.push(`<clipPath id="out${place}"><path clip-rule="evenodd" d="M-99-99H227V227H-99Z${holes}"/></clipPath>`)
      drawn += posed(`<g clip-path="url(#out${place})">${part}</g>`)
      for (const area of cut) drawn += posed(`<g clip-path="url(#in${areas.indexOf(area)})">${part}</g>`, area)
    } else drawn += posed(part)
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${-ROOM} ${-ROOM} ${128 + 2 * ROOM} ${128 + 2 * ROOM}">${defs}<defs>${clips.join('')}</defs>${drawn}</svg>`
  return new Resvg(svg, { fitTo: { mode: 'width', value: size } }).render().asPng()
}
