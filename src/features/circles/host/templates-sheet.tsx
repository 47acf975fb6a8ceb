import { useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { useNotebook } from '@/core/look/notebook'
import { useUserId } from '@/core/session/session'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { type HostTemplate, TEMPLATE_SLUGS, type TemplateSlug, timeWords } from './host-rules'
import { CHECKIN_WORDS, saveCheckin, TEMPLATE_WORDS } from './host-store'
import { DutyCard, TemplateTime } from './template-card'
import { useHostSettings } from './use-host'

type Props = { visible: boolean; onClose: () => void; circleId: string; hasHabit: boolean }

const REFEREE = {
  title: 'Habit referee',
  line: "A daily check in on your circle's habit that names who is in, never who isn't.",
  icon: 'checkmark-done-outline',
} as const

/** For whoever leads a circle: short posts that the host can take care of. */
export function TemplatesSheet({ visible, onClose, circleId, hasHabit }: Props) {
  const look = useNotebook()
  const uid = useUserId()
  const settings = useHostSettings(circleId, visible)
  const action = useAction({ form: `wendlow:host:draft:${uid}:${circleId}:templates`, shown: visible })
  const [said, setSaid] = useState({ key: '', text: '' })

  const close = () => {
    action.say(null)
    setSaid({ key: '', text: '' })
    onClose()
  }
  const noteOf = (key: string) => ({
    problem: action.errorAt === key ? action.error : null,
    done: said.key === key ? said.text : null,
    saving: action.busy === key,
  })

  const { data } = settings
  const setReferee = (enabled: boolean) => {
    if (!data) return
    const checkin = { ...data.checkin, enabled, ...(enabled && { source: 'habit' as const }) }
    setSaid({ key: '', text: '' })
    void action.run('referee', () => saveCheckin(circleId, uid, checkin, [data.checkin]), {
      failed: CHECKIN_WORDS,
      after: () => {
        settings.change((all) => ({ ...all, checkin }))
        setSaid({ key: 'referee', text: enabled ? 'Turned on.' : 'Turned off.' })
      },
    })
  }
  const setTemplate = (slug: TemplateSlug, template: HostTemplate, write: () => Promise<Answer<unknown>>) => {
    const wasOn = data?.templates[slug].enabled
    setSaid({ key: '', text: '' })
    void action.run(slug, write, {
      failed: TEMPLATE_WORDS,
      after: () => {
        settings.change((all) => ({ ...all, templates: { ...all.templates, [slug]: template } }))
        setSaid({ key: slug, text: !template.enabled ? 'Turned off.' : wasOn ? 'Saved.' : 'Turned on.' })
      },
    })
  }
  const forget = (slug: TemplateSlug) => {
    if (said.key === slug) setSaid({ key: '', text: '' })
    if (action.errorAt === slug) action.say(null)
  }

  const isReferee = data?.checkin.enabled === true && data.checkin.source === 'habit'
  return (
    <Sheet visible={visible} onClose={close}>
      <SheetTitle text="Bot templates" />
      <Soft
        text="Turn one on and the Wendlow host takes care of it, with short lines written by people, never AI. You can turn any of them off at any time."
        style={styles.intro}
      />
      {data ? (
        <>
          <DutyCard
            {...REFEREE}
            {...noteOf('referee')}
            on={isReferee}
            hint={
              isReferee || hasHabit
                ? `At ${timeWords(data.checkin.time)}, on the days set in Daily check in.`
                : 'Set a circle habit first, then turn this on.'
            }
          >
            {isReferee ? (
              <QuietButton label="Turn off" disabled={action.busy !== null} onPress={() => setReferee(false)} />
            ) : (
              <PrintedButton
                small
                label="Turn on"
                disabled={!hasHabit || action.busy !== null}
                onPress={() => setReferee(true)}
              />
            )}
          </DutyCard>
          {TEMPLATE_SLUGS.map((slug) => (
            <TemplateTime
              key={slug}
              circleId={circleId}
              slug={slug}
              stored={data.templates[slug]}
              busy={action.busy !== null}
              {...noteOf(slug)}
              onEdit={() => forget(slug)}
              onSet={(template, write) => setTemplate(slug, template, write)}
            />
          ))}
          <Soft
            size={13}
            text="Prayer and Quran, Gym buddy, Study room and Book club each post one short line in the general channel. They send no notifications, never name anyone, never follow up, and go quiet when nobody has opened the circle for 3 days."
          />
        </>
      ) : settings.failed ? (
        <LoadError compact title="Couldn't load the templates" onRetry={settings.reload} />
      ) : (
        <ActivityIndicator color={look.inkSoft} style={styles.waiting} />
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  intro: { marginTop: 6, marginBottom: 16 },
  waiting: { marginVertical: 40 },
})
