const FIRST = [
  'BricolageGrotesque_400Regular',
  'BricolageGrotesque_600SemiBold',
  'BricolageGrotesque_700Bold',
  'BricolageGrotesque_800ExtraBold',
]

/**
 * The page itself names the faces (`scripts/fonts/web-fonts.ts`), and the browser brings each when it is first drawn with.
 * Only those of every screen are waited for.
 */
export async function loadFonts(): Promise<void> {
  await Promise.all(FIRST.map((family) => document.fonts.load(`16px ${family}`)))
}
