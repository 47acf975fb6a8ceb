import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { monthAndYear } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { CountUp } from '@/ui/motion/count-up'
import { Card } from '@/ui/notebook-kit'
import { ErrorLine, Field, OtherVersion, SectionLabel } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { MarkChoice, PhotoButton } from '../picture-choice'
import type { UserProfile } from '../profile-store'
import { type ProfileSettings, WHY } from './use-profile'

type Props = { settings: ProfileSettings; profile: UserProfile; email: string }

/** How others see the person, and since when they have been here. */
export function ProfilePart({ settings, profile, email }: Props) {
  const { texts, saving } = settings
  return (
    <>
      <Head settings={settings} profile={profile} />
      <Figures profile={profile} />
      <SectionLabel text="Profile" />
      <Card>
        <Field
          label="Display name"
          value={texts.value.display_name}
          onChangeText={(name) => texts.change({ display_name: name })}
          placeholder="Your name"
          maxLength={60}
          autoCapitalize="words"
        />
        <Field
          label="Bio"
          value={texts.value.bio ?? ''}
          onChangeText={(bio) => texts.change({ bio })}
          placeholder="A line about you"
          maxLength={160}
          multiline
        />
        <OtherVersion form={texts} action={saving} says={{ display_name: 'Name', bio: 'Bio' }} style={styles.other} />
        <Email address={email} />
      </Card>
      <ErrorLine text={settings.error && settings.error !== 'privacy' ? WHY[settings.error] : saving.error} />
    </>
  )
}

function Head({ settings, profile }: Omit<Props, 'email'>) {
  const look = useNotebook()
  const name = settings.texts.value.display_name.trim() || profile.username
  const picture = { photo: profile.avatar_url, mark: profile.avatar_mark ?? null, name }
  const choose = (mark: string | null) => {
    if (!profile.avatar_url) return settings.chooseMark(mark)
    confirmAction(
      'Use this instead of your photo?',
      'Your photo goes. You can add one again any time.',
      'Use this',
      () => settings.chooseMark(mark),
      false,
    )
  }
  return (
    <View style={styles.head}>
      <PhotoButton {...picture} label="Change photo" uploading={settings.uploading} onPress={settings.changePhoto} />
      {settings.marks && <MarkChoice {...picture} offered onChoose={choose} />}
      <Text style={face(look, 'bold', 22, styles.name)}>{name}</Text>
      <Text style={face(look, 'medium', 14, { color: look.inkSoft, lineHeight: 19 })}>@{profile.username}</Text>
    </View>
  )
}

function Figures({ profile }: { profile: UserProfile }) {
  const look = useNotebook()
  const joined = monthAndYear(createdDay(profile.created_at))
  return (
    <View style={styles.figures}>
      <Days label="Streak" days={profile.streak_days} />
      <Days label="Longest" days={profile.longest_streak} />
      <Figure label="Joined" wide>
        <Text style={face(look, 'bold', 14, { lineHeight: 19 })}>{joined}</Text>
      </Figure>
    </View>
  )
}

function Days({ label, days }: { label: string; days: number }) {
  const look = useNotebook()
  return (
    <Figure label={label}>
      <Text style={face(look, 'medium', 13, { color: look.inkSoft, lineHeight: 26 })}>
        <CountUp value={days} style={face(look, 'bold', 21)} /> {days === 1 ? 'day' : 'days'}
      </Text>
    </Figure>
  )
}

/** "Longest" fits; where three don't fit side by side, the last stands below. */
const NARROWEST = 92

function Figure({ label, wide, children }: { label: string; wide?: boolean; children: ReactNode }) {
  const minWidth = NARROWEST * useFontScale()
  return (
    <Card accessible style={[styles.figure, wide && styles.wide, { minWidth }]}>
      <Text numberOfLines={1} style={kicker(useNotebook())}>
        {label}
      </Text>
      <View style={styles.value}>{children}</View>
    </Card>
  )
}

function Email({ address }: { address: string }) {
  const look = useNotebook()
  return (
    <View accessible>
      <Text style={kicker(look)}>Email</Text>
      <Text selectable style={face(look, 'regular', 15.5, { color: look.inkSoft, lineHeight: 21, marginTop: 4 })}>
        {address}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  other: { marginBottom: 14 },
  head: { alignItems: 'center', marginBottom: 18 },
  name: { marginTop: 6, lineHeight: 28, letterSpacing: -0.4, textAlign: 'center' },
  figures: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  figure: { flex: 1, paddingHorizontal: 12, paddingVertical: 12 },
  wide: { flex: 1.4 },
  value: { minHeight: 28, marginTop: 4, justifyContent: 'center' },
})
