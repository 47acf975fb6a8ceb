import { type Href, router } from 'expo-router'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useStepBack } from '@/core/use-step-back'
import { Lamp } from '@/ui/motion/lamp'
import { PressableScale } from '@/ui/motion/press'
import { appear } from '@/ui/motion/tokens'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'

/** Today has to stand under the page before the page can open on top of it. */
const TODAY_FIRST_MS = 60

const home = () => router.replace('/')

function firstPage(question: string) {
  home()
  setTimeout(() => router.push(`/diary?q=${encodeURIComponent(question)}` as Href), TODAY_FIRST_MS)
}

type Props = { name: string; habitsFailed: boolean }

/** The end of the welcome: the notebook is there, and its first page can be written. */
export function ReadyPage({ name, habitsFailed }: Props) {
  const look = useNotebook()
  const t = useT()

  useStepBack(true, home)

  return (
    <Page
      style={styles.content}
      foot={
        <>
          <PrintedButton
            label={t('onb.writeFirst')}
            icon="create-outline"
            onPress={() => firstPage(t('onb.firstPrompt'))}
          />
          <QuietButton label={t('onb.later')} onPress={home} />
        </>
      }
    >
      <Lamp size={96} switchOnMount swingDeg={5} />
      <Animated.View entering={appear(500)} style={styles.heading}>
        <Text role="heading" aria-level={1} style={face(look, 'bold', 28, styles.title)}>
          {t('onb.ready', { name: name.trim() || t('onb.friend') })}
        </Text>
        <Text style={face(look, 'regular', 15.5, { ...styles.line, color: look.inkSoft })}>{t('onb.ready.sub')}</Text>
      </Animated.View>
      <Animated.View entering={appear(700)} style={styles.rest}>
        {/* It looks like paper, and people tap it to write. */}
        <PressableScale aria-label={t('onb.firstPrompt')} onPress={() => firstPage(t('onb.firstPrompt'))}>
          <Card ruled style={styles.first}>
            <Text style={kicker(look)}>{t('onb.firstPage')}</Text>
            <Text style={face(look, 'semibold', 17, { lineHeight: 26, marginTop: 2 })}>{t('onb.firstPrompt')}</Text>
          </Card>
        </PressableScale>
        {habitsFailed && (
          <Text aria-live="polite" style={face(look, 'medium', 14, { ...styles.failed, color: look.danger })}>
            {t('onb.err.habits')}
          </Text>
        )}
        <Text style={kicker(look)}>{t('onb.where.kicker')}</Text>
        <Text style={face(look, 'regular', 14.5, { color: look.inkSoft, lineHeight: 21, marginTop: 6 })}>
          {t('onb.where')}
        </Text>
      </Animated.View>
    </Page>
  )
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'center', alignItems: 'center' },
  heading: { alignItems: 'center', marginTop: 18, marginBottom: 26 },
  title: { lineHeight: 34, letterSpacing: -0.6, textAlign: 'center' },
  line: { marginTop: 8, lineHeight: 22, textAlign: 'center' },
  rest: { alignSelf: 'stretch' },
  first: { minHeight: 112 },
  failed: { lineHeight: 20, marginBottom: 14 },
})
