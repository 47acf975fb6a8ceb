import { StyleSheet, View } from 'react-native'
import { useT } from '@/core/look/texts'
import { PrintedButton } from '@/ui/notebook/printed-button'
import { Field } from './fields'
import { TextLink } from './text-link'
import type { SignIn } from './use-sign-in'

export function CodeCard({ signIn }: { signIn: SignIn }) {
  const t = useT()
  return (
    <View style={styles.card}>
      <Field
        label={t('login.codeLabel')}
        value={signIn.code}
        onChangeText={signIn.setCode}
        onSubmitEditing={signIn.verifyCode}
        placeholder="••••••••"
        maxLength={10}
        inputMode="numeric"
        autoComplete="one-time-code"
        autoFocus
        style={styles.digits}
      />
      <PrintedButton
        label={t('login.verify')}
        loading={signIn.busy === 'code'}
        disabled={!signIn.canVerify}
        onPress={signIn.verifyCode}
        style={styles.wide}
      />
      <TextLink strong={t('login.otherEmail')} onPress={signIn.otherEmail} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  wide: { alignSelf: 'stretch' },
  digits: { fontSize: 26, lineHeight: 32, letterSpacing: 6, textAlign: 'center' },
})
