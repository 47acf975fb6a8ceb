import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { EmailField } from './fields'
import { GoogleButton } from './google-button'
import { Outlined } from './outlined'
import { TextLink } from './text-link'
import type { SignIn } from './use-sign-in'

export function StartCard({ signIn }: { signIn: SignIn }) {
  const t = useT()
  const { busy, canSend } = signIn
  return (
    <View style={styles.card}>
      <GoogleButton loading={busy === 'google'} disabled={busy !== null} onPress={signIn.google} />
      <Rule text={t('login.orEmail')} />
      <EmailField signIn={signIn} onSubmit={signIn.sendCode} />
      <Outlined
        label={t('login.emailCode')}
        loading={busy === 'mail'}
        faint={!canSend}
        disabled={busy !== null || !canSend}
        onPress={signIn.sendCode}
      />
      <Outlined label={t('login.withPassword')} onPress={() => signIn.goTo('password')} />
      <TextLink
        text={`${t('login.newTo')} `}
        strong={t('login.createAn')}
        onPress={() => signIn.goTo('password', true)}
      />
    </View>
  )
}

function Rule({ text }: { text: string }) {
  const look = useNotebook()
  const line = <View style={[styles.line, { backgroundColor: look.line }]} />
  return (
    <View style={styles.rule}>
      {line}
      <Text style={[styles.ruleText, { color: look.inkFaint }]}>{text}</Text>
      {line}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  rule: { flexDirection: 'row', alignItems: 'center', gap: 12, marginVertical: 2 },
  line: { flex: 1, height: 1 },
  ruleText: { fontSize: 13, lineHeight: 17 },
})
