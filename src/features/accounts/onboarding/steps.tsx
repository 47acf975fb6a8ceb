import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Folding } from '@/ui/motion/folding'
import { Card, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { useRoomFor } from '@/ui/use-room'
import { MarkChoice, PhotoButton } from '../picture-choice'
import { AnswerField, HandleWord } from './answer-field'
import { Choice } from './choice'
import { HABIT_TEMPLATES, JOURNEYS } from './journeys'
import { HANDLE_MAX, HANDLE_MIN, normalHandle, toggled } from './onboarding-rules'
import type { Onboarding } from './use-onboarding'

type Props = { flow: Onboarding }

export const NAME_MAX = 40

/** With less left above the keyboard, the pictures would push the question out of view. */
const FOR_PHOTO = 570
const FOR_MARKS = 450

export function NameStep({ flow }: Props) {
  const t = useT()
  const { answers, photo } = flow
  const picture = { photo: answers.photo, mark: answers.mark, name: answers.name.trim() || answers.handle }
  return (
    <>
      <Folding folded={!useRoomFor(FOR_PHOTO)}>
        <PhotoButton {...picture} label={t('onb.addPhoto')} uploading={photo.uploading} onPress={photo.pick} />
      </Folding>
      <Folding folded={!useRoomFor(FOR_MARKS)}>
        <MarkChoice {...picture} offered={flow.marks} onChoose={flow.chooseMark} />
      </Folding>
      <AnswerField
        label={t('onb.penName')}
        hint={t('onb.penHint')}
        value={answers.name}
        onChangeText={flow.rename}
        placeholder={t('onb.penName')}
        maxLength={NAME_MAX}
        autoFocus
        autoCapitalize="words"
        autoComplete="nickname"
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={flow.onEnter}
      />
    </>
  )
}

export function HandleStep({ flow }: Props) {
  const t = useT()
  const { handle } = flow.answers
  const short = handle.length > 0 && handle.length < HANDLE_MIN
  return (
    <AnswerField
      label={t('onb.username')}
      status={<HandleWord status={flow.handleStatus} />}
      before="@"
      // Letters of other scripts don't appear.
      hint={handle === '' ? t('onb.signs') : short ? t('onb.min3') : undefined}
      refused={flow.handleStatus === 'taken'}
      value={handle}
      onChangeText={(text) => flow.change({ handle: normalHandle(text) })}
      placeholder={t('onb.usernamePlaceholder')}
      maxLength={HANDLE_MAX}
      autoFocus
      autoCapitalize="none"
      autoCorrect={false}
      autoComplete="off"
      returnKeyType="next"
      submitBehavior="submit"
      onSubmitEditing={flow.onEnter}
    />
  )
}

export function JourneysStep({ flow }: Props) {
  const look = useNotebook()
  const t = useT()
  const { journeys } = flow.answers
  return (
    <View style={styles.tiles}>
      {JOURNEYS.map(({ key, icon }) => {
        const on = journeys.includes(key)
        const ink = on ? look.page : look.ink
        return (
          <Pressable
            key={key}
            role="checkbox"
            aria-checked={on}
            aria-label={t(`onb.journey.${key}`)}
            accessibilityHint={t(`onb.journey.${key}.about`)}
            onPress={() => {
              select()
              flow.change({ journeys: toggled(journeys, key) })
            }}
            style={[
              styles.tile,
              on
                ? { backgroundColor: look.ink, borderColor: look.ink }
                : { backgroundColor: look.sheet, borderColor: look.lineStrong },
            ]}
          >
            <Icon name={icon} size={22} color={ink} />
            <Text style={face(look, 'bold', 15.5, { color: ink, lineHeight: 20, marginTop: 10 })}>
              {t(`onb.journey.${key}`)}
            </Text>
            <Text style={face(look, 'regular', 13, { color: on ? look.page : look.inkSoft, lineHeight: 18 })}>
              {t(`onb.journey.${key}.about`)}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

export function PrivacyStep({ flow }: Props) {
  const t = useT()
  const { visibility, suggestCircles } = flow.answers
  return (
    <>
      <View role="radiogroup">
        <Choice
          on={visibility === 'me'}
          title={t('onb.priv.me')}
          sub={t('onb.priv.me.sub')}
          badge={t('onb.startHere')}
          onPress={() => flow.change({ visibility: 'me' })}
        />
        <Choice
          on={visibility === 'all'}
          title={t('onb.priv.all')}
          sub={t('onb.priv.all.sub')}
          onPress={() => flow.change({ visibility: 'all' })}
        />
      </View>
      <View style={styles.apart}>
        <Choice
          square
          on={suggestCircles}
          title={t('onb.suggest')}
          sub={t('onb.suggest.sub')}
          onPress={() => flow.change({ suggestCircles: !suggestCircles })}
        />
      </View>
    </>
  )
}

export function HabitsStep({ flow }: Props) {
  const look = useNotebook()
  const t = useT()
  const { journeys, habits } = flow.answers
  return journeys.map((key) => {
    const toggle = () => {
      select()
      flow.change({ habits: toggled(habits, key) })
    }
    return (
      // The box is the control; the rest of the card only makes it easier to hit.
      <Pressable key={key} accessible={false} tabIndex={-1} onPress={toggle}>
        <Card style={styles.habit}>
          <View style={[styles.emoji, { backgroundColor: look.raised }]}>
            <Text style={styles.glyph}>{HABIT_TEMPLATES[key].emoji}</Text>
          </View>
          <View style={styles.words}>
            <Text style={face(look, 'bold', 15.5, { lineHeight: 21 })}>{t(`onb.habit.${key}`)}</Text>
            <Text style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
              {t(`onb.habit.${key}.when`)}
            </Text>
          </View>
          <TickBox label={t(`onb.habit.${key}`)} state={habits.includes(key) ? 'done' : 'todo'} onPress={toggle} />
        </Card>
      </Pressable>
    )
  })
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: { flexBasis: '45%', flexGrow: 1, padding: 14, borderWidth: 1, borderRadius: 16 },
  apart: { marginTop: 8 },
  habit: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 10 },
  emoji: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  glyph: { fontSize: 21, lineHeight: 28 },
  words: { flex: 1 },
})
