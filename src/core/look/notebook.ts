import type { TextStyle } from 'react-native'
import { dark, light, useThemeMode } from './theme'

export const font = {
  regular: 'BricolageGrotesque_400Regular',
  medium: 'BricolageGrotesque_500Medium',
  semibold: 'BricolageGrotesque_600SemiBold',
  bold: 'BricolageGrotesque_700Bold',
  heavy: 'BricolageGrotesque_800ExtraBold',
} as const

const day = {
  page: '#F6F1E7',
  sheet: '#FFFDF8',
  raised: '#F0E9DC',
  ink: '#1D2A23',
  inkSoft: '#57625B',
  inkFaint: '#767F78',
  line: '#E4DCCC',
  lineStrong: '#CFC4AF',
  ruling: '#E7E0D2',
  amber: '#E3741C',
  amberInk: '#1B1206',
  amberTint: '#FBE8D3',
  amberText: '#9A4A0C',
  green: '#2F7A4F',
  greenTint: '#E3F1E7',
  danger: '#B93A2F',
  press: '#1D2A23',
  scrim: 'rgba(29,42,35,0.32)',
  shadow: light.shadow,
  isNight: false,
  font,
}

/** The paper look that most screens are drawn on. */
export type NotebookLook = typeof day

const night: NotebookLook = {
  page: '#0C0C0B',
  sheet: '#24231F',
  raised: '#312F2B',
  ink: '#F2EDE3',
  inkSoft: '#C9C3B8',
  inkFaint: '#9A948A',
  line: '#3C3A35',
  lineStrong: '#55524B',
  ruling: '#2C2A26',
  amber: '#EE8A35',
  amberInk: '#1B1206',
  amberTint: 'transparent',
  amberText: '#F5B57A',
  green: '#7FCC9C',
  greenTint: '#1E2B22',
  danger: '#EC756A',
  press: '#000000',
  scrim: 'rgba(0,0,0,0.5)',
  shadow: dark.shadow,
  isNight: true,
  font,
}

export const paper = { day, night }

export const useNotebook = (): NotebookLook => (useThemeMode().isDark ? paper.night : paper.day)

export const face = (look: NotebookLook, weight: keyof typeof font, size: number, extra?: TextStyle): TextStyle => ({
  fontFamily: font[weight],
  fontSize: size,
  color: look.ink,
  ...extra,
})

/** How headings are drawn in capitals. A Turkish phone would write "THİS WEEK": there they stay as they are. */
export const capitals: TextStyle['textTransform'] = 'i'.toLocaleUpperCase() === 'I' ? 'uppercase' : 'none'

/** The small label above a section. */
export const kicker = (look: NotebookLook): TextStyle => ({
  fontFamily: font.semibold,
  fontSize: 11,
  letterSpacing: 1.2,
  textTransform: capitals,
  color: look.inkFaint,
})
