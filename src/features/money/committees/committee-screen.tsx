/*
 * Shows a person's committees as cards, with a form below them for adding one. A single
 * useCommittees result feeds the cards and the form's hook, so a committee that was just added
 * appears in the list without another load. Page gets the load state; inside it, a missing table
 * or settings gives a notice in place of everything else, and nothing is drawn until the
 * committees are there. Below the cards stands either the open form or the button that opens it.
 */
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { rise } from '@/ui/motion-kit'
import { Card, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { useAmounts } from '../use-amounts'
import { AddCommitteeCard } from './add-committee-card'
import { CommitteeCard } from './committee-card'
import { useAddCommittee } from './use-add-committee'
import { useCommittees } from './use-committees'

/** One's savings committees. */
export default function CommitteeScreen() {
  const uid = useUserId()
  // One `today` goes to the list, the form and the cards, so they agree on the current turn, the
  // default start and the day that a payment is marked with.
  const today = useToday()
  const look = useNotebook()
  const all = useCommittees(uid, today)
  // Needs `all` for three things: the currency to save in, the list that tells whether the form
  // starts open, and `added`, which puts the new committee into that list.
  const adding = useAddCommittee(uid, today, all)
  // Until the settings are known, amounts count as hidden, so no sum shows up before a wish to
  // hide it has arrived.
  const amounts = useAmounts(all.settings?.options.hideAmounts ?? true)
  const { committees } = all

  return (
    <Page
      header={<PageHeader title="Committees" eyebrow="Private to you" onBack={() => goBack('/money')} />}
      load={all.load}
    >
      {all.isMissing ? (
        <Card>
          <Soft text="This isn't ready on your account yet. It'll appear here soon." />
        </Card>
      ) : (
        committees && (
          <>
            <Soft text="Keep track of your committee turns. Nothing is sent to anyone." style={styles.intro} />
            {committees.map((committee, at) => (
              <Animated.View key={committee.id} entering={rise(at)}>
                <CommitteeCard committee={committee} today={today} amounts={amounts} all={all} />
              </Animated.View>
            ))}
            <View aria-live="polite">
              {adding.last && (
                <Text style={face(look, 'medium', 13.5, { ...styles.added, color: look.green })}>
                  {`Added ${adding.last.name}.`}
                </Text>
              )}
            </View>
            {adding.isOpen ? (
              <Animated.View entering={rise(committees.length)}>
                <AddCommitteeCard
                  adding={adding}
                  currency={all.currency}
                  today={today}
                  canClose={committees.length > 0}
                />
              </Animated.View>
            ) : (
              <QuietButton label="Add a committee" icon="add" onPress={() => adding.open(true)} style={styles.open} />
            )}
          </>
        )
      )}
    </Page>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  added: { marginBottom: 12, lineHeight: 19 },
  open: { alignSelf: 'flex-start' },
})
