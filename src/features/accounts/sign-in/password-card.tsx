import { type ComponentRef, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TextInput } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { PrintedButton } from '@/ui/notebook/printed-button'
import { EmailField, Field } from './fields'
import { TextLink } from './text-link'
import type { SignIn } from './use-sign-in'

export function PasswordCard({ signIn }: { signIn: SignIn }) {
  const t = useT()
  const { creating } = signIn
  const password = useRef<ComponentRef<typeof TextInput>>(null)
  return (
    <View style={styles.card}>
      <EmailField signIn={signIn} onSubmit={() => password.current?.focus()} />
      <Field
        ref={password}
        label={t('login.password')}
        value={signIn.password}
        onChangeText={signIn.setPassword}
        editable={signIn.busy === null}
        onSubmitEditing={signIn.submitPassword}
        placeholder="••••••••"
        secureTextEntry
        autoCapitalize="none"
        autoComplete={creating ? 'new-password' : 'current-password'}
      />
      <PrintedButton
        label={t(creating ? 'login.createAccount' : 'login.signIn')}
        loading={signIn.busy === 'password'}
        disabled={!signIn.canSubmit}
        onPress={signIn.submitPassword}
        style={styles.wide}
      />
      <TextLink strong={`← ${t('login.otherWays')}`} onPress={() => signIn.goTo('start')} />
    </View>
  )
}

/** Under the card: from signing in to creating an account, and back. */
export function SwitchLine({ signIn }: { signIn: SignIn }) {
  const t = useT()
  const { creating } = signIn
  return (
    <View style={styles.switch}>
      <TextLink
        text={t(creating ? 'login.haveAccount' : 'login.newHere')}
        strong={t(creating ? 'login.signIn' : 'login.createAn')}
        onPress={() => signIn.goTo('password', !creating)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  wide: { alignSelf: 'stretch' },
  switch: { marginTop: 10 },
})
