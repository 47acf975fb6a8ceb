import { type ComponentRef, useRef } from 'react'
import { type ScrollView, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useKeyboardHeight } from '@/platform/keyboard'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion/gliding'
import { Lamp } from '@/ui/motion/lamp'
import { appear, rise } from '@/ui/motion/tokens'
import { Page } from '@/ui/page'
import { useIntoView } from '@/ui/screen/use-into-view'
import { CodeCard } from './code-card'
import { PasswordCard, SwitchLine } from './password-card'
import { headOf } from './sign-in-rules'
import { StartCard } from './start-card'
import { useSignIn } from './use-sign-in'

/** The front door: Google, a code by email, or a password. */
export function Login() {
  const signIn = useSignIn()
  const look = useNotebook()
  const { mode } = signIn
  const Card = CARDS[mode]

  const keyboard = useKeyboardHeight()
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null)
  const cardTop = useRef(0)
  const showCard = () => {
    if (keyboard.get() > 0) scroll.current?.scrollTo({ y: cardTop.current, animated: true })
  }

  return (
    <Page ref={scroll} onLayout={showCard} onContentSizeChange={showCard} style={styles.page}>
      <View style={styles.column}>
        <Animated.View
          entering={rise(0)}
          style={[styles.tile, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]}
        >
          <Lamp size={40} switchOnMount swingDeg={5} />
        </Animated.View>
        <Animated.View entering={appear(220)}>
          <Text style={[styles.name, { color: look.inkSoft }]}>Wendlow</Text>
        </Animated.View>
        <Heading signIn={signIn} />
        {/* "Enter it below": the code's own message comes before the card. */}
        <Messages info={mode === 'code' ? signIn.info : null} error={null} />
        <Animated.View
          entering={rise(3)}
          onLayout={({ nativeEvent }) => {
            cardTop.current = nativeEvent.layout.y
          }}
          style={[styles.card, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]}
        >
          <Card signIn={signIn} />
        </Animated.View>
        {mode === 'password' && <SwitchLine signIn={signIn} />}
        <Messages info={mode === 'code' ? null : signIn.info} error={signIn.error} />
      </View>
    </Page>
  )
}

const CARDS = { start: StartCard, code: CodeCard, password: PasswordCard }

function Heading({ signIn }: { signIn: ReturnType<typeof useSignIn> }) {
  const look = useNotebook()
  const t = useT()
  const { head, sub } = headOf(signIn.mode, signIn.creating)
  return (
    <>
      <Gliding entering={rise(1)}>
        <Text role="heading" aria-level={1} style={[styles.head, { color: look.ink }]}>
          {t(head)}
        </Text>
      </Gliding>
      <Gliding entering={rise(2)}>
        <Text style={[styles.sub, { color: look.inkSoft }]}>{t(sub, { email: signIn.email.trim() })}</Text>
      </Gliding>
    </>
  )
}

/** What happened, and what went wrong, each read aloud when it comes. On a small phone it would come below what is in view. */
function Messages({ info, error }: { info: string | null; error: string | null }) {
  const look = useNotebook()
  const t = useT()
  const box = useIntoView(error)
  return (
    <View ref={box} aria-live="polite" style={styles.messages}>
      {info && (
        <Animated.View entering={appear()} style={[styles.info, { backgroundColor: look.amberTint }]}>
          <Icon name="information-circle-outline" size={18} color={look.amberText} />
          <Text style={[styles.message, { color: look.amberText }]}>{t(info)}</Text>
        </Animated.View>
      )}
      {error && (
        <Animated.View entering={appear()} style={styles.error}>
          <Icon name="alert-circle-outline" size={18} color={look.danger} />
          <Text style={[styles.message, { color: look.danger }]}>{t(error)}</Text>
        </Animated.View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'center', alignItems: 'center', paddingTop: 28 },
  // High enough for every card with a message below it, so that nothing moves from one to the next.
  column: { width: '100%', maxWidth: 400, minHeight: 640, alignItems: 'center' },
  tile: { width: 72, height: 72, borderRadius: 22, borderWidth: 1, alignItems: 'center', justifyContent: 'center' },
  name: { marginTop: 10, fontSize: 14, lineHeight: 18, fontWeight: '600', letterSpacing: 0.2 },
  head: { marginTop: 18, fontSize: 28, lineHeight: 34, fontWeight: '700', letterSpacing: -0.6, textAlign: 'center' },
  sub: { marginTop: 6, maxWidth: 300, fontSize: 15, lineHeight: 21, textAlign: 'center' },
  card: { alignSelf: 'stretch', marginTop: 24, padding: 18, paddingBottom: 10, borderRadius: 20, borderWidth: 1 },
  messages: { alignSelf: 'stretch' },
  info: { flexDirection: 'row', gap: 10, marginTop: 14, paddingHorizontal: 14, paddingVertical: 12, borderRadius: 14 },
  error: { flexDirection: 'row', gap: 10, marginTop: 14, paddingHorizontal: 14 },
  message: { flex: 1, fontSize: 14, lineHeight: 20 },
})
