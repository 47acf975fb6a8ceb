import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useState } from 'react'
import { useColorScheme } from 'react-native'
import { drawnLook, showLook } from '@/platform/look'
import { store } from '@/platform/store'

export type ThemeMode = 'light' | 'dark' | 'system'

const MODE_KEY = 'wendlow.themeMode'
/** Missing once on every phone: the look then starts light, whatever was stored before. */
const LIGHT_MAIN_KEY = 'wendlow.notebookLightMain.v1'

export const light = {
  bg: '#F6F1E7',
  card: '#FFFDF8',
  cardRaised: '#FFFFFF',
  cardSunken: '#F0E9DC',
  border: '#E4DCCC',
  borderStrong: '#CFC4AF',
  ink: '#1D2A23',
  inkMid: '#57625B',
  inkLight: '#737D76',
  inkFaint: '#767F78',
  action: '#E3741C',
  actionHover: '#C8620F',
  actionInk: '#1B1206',
  actionSoft: '#FBE8D3',
  actionSoftInk: '#9A4A0C',
  mine: '#FBE8D3',
  mineInk: '#1D2A23',
  danger: '#B93A2F',
  success: '#2F7A4F',
  radius: 16,
  shadow: {
    shadowColor: '#1D2A23',
    shadowOpacity: 0.07,
    shadowRadius: 12,
    shadowOffset: { width: 0, height: 4 },
    elevation: 2,
  },
}

export type Palette = typeof light

export const dark: Palette = {
  bg: '#0C0C0B',
  card: '#24231F',
  cardRaised: '#2B2925',
  cardSunken: '#181715',
  border: '#3C3A35',
  borderStrong: '#55524B',
  ink: '#F2EDE3',
  inkMid: '#C9C3B8',
  inkLight: '#B0AA9F',
  inkFaint: '#9A948A',
  action: '#EE8A35',
  actionHover: '#F29C52',
  actionInk: '#1B1206',
  actionSoft: '#312F2B',
  actionSoftInk: '#F5B57A',
  mine: '#312F2B',
  mineInk: '#F2EDE3',
  danger: '#EC756A',
  success: '#7FCC9C',
  radius: 16,
  shadow: {
    shadowColor: '#000000',
    shadowOpacity: 0.3,
    shadowRadius: 14,
    shadowOffset: { width: 0, height: 5 },
    elevation: 3,
  },
}

type Theme = { palette: Palette; mode: ThemeMode; isDark: boolean; setMode: (mode: ThemeMode) => void }

const ThemeContext = createContext<Theme>({ palette: light, mode: 'system', isDark: false, setMode: () => {} })

// Read as soon as the app's code runs: whoever likes it dark then gets a first picture that is.
let known: ThemeMode = 'light'
const reading = readMode().then(
  (mode) => {
    known = mode
  },
  () => {},
)

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [mode, setShown] = useState(known)
  const scheme = useColorScheme()

  useEffect(() => {
    reading.then(() => setShown(known))
  }, [])

  const setMode = (next: ThemeMode) => {
    known = next
    setShown(next)
    store.set(MODE_KEY, next).catch(() => {})
  }

  const isDark = drawnLook(mode, scheme) === 'dark'
  const palette = isDark ? dark : light

  // With a new look Android colours its clock anew. A `StatusBar` has the last word, such as over the dark start picture.
  useLayoutEffect(() => showLook(mode, isDark, palette.bg), [mode, isDark, palette.bg])

  return <ThemeContext.Provider value={{ palette, mode, isDark, setMode }}>{children}</ThemeContext.Provider>
}

async function readMode(): Promise<ThemeMode> {
  const [stored, marker] = await Promise.all([store.get(MODE_KEY), store.get(LIGHT_MAIN_KEY)])
  if (marker === null) {
    await store.setMany([
      [MODE_KEY, 'light'],
      [LIGHT_MAIN_KEY, '1'],
    ])
    return 'light'
  }
  return stored === 'dark' || stored === 'system' ? stored : 'light'
}

export const useTheme = () => useContext(ThemeContext).palette

export function useThemeMode(): { mode: ThemeMode; isDark: boolean; setMode: (mode: ThemeMode) => void } {
  const { mode, isDark, setMode } = useContext(ThemeContext)
  return { mode, isDark, setMode }
}
