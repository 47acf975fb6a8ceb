import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Card } from '@/ui/notebook-kit'
import { ErrorLine, SectionLabel, Soft, useLastPress } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { BadgeTiles } from './badge-tile'
import { type Badge, LIMIT_WORDS, loadMyBadges, SHOWCASE_MAX, setFeatured } from './badges-store'

/** The badges that the person has, and which of them their profile shows. */
export function BadgeShowcase() {
  const uid = useUserId()
  // A day of a pact may bring one.
  const load = useLoad(
    uid ? `badges:${uid}` : null,
    () => loadMyBadges(uid),
    ['user_badges', 'mutual_streaks'],
    'my-badges',
  )
  const put = (id: string, featured: boolean) =>
    load.change((now) => ({
      ...now,
      badges: now.badges.map((badge) => (badge.id === id ? { ...badge, featured } : badge)),
    }))
  const presses = useLastPress<boolean>('shown badges', { stored: put })

  if (!load.data) {
    if (!load.failed) return null
    return (
      <>
        <SectionLabel text="Badges" />
        <Card>
          <LoadError compact onRetry={load.reload} />
        </Card>
      </>
    )
  }

  const { showcaseReady } = load.data
  const badges = load.data.badges.map((badge) => ({ ...badge, featured: presses.shown(badge.id, badge.featured) }))
  const shown = badges.filter(({ featured }) => featured).length

  const toggle = async ({ id, featured }: Badge) => {
    for (const badge of badges) presses.say(badge.id, null)
    if (!featured && shown >= SHOWCASE_MAX) return presses.say(id, LIMIT_WORDS)
    tap()
    await presses.press(id, featured, !featured, async (on) => {
      const problem = await setFeatured(uid, id, on)
      if (problem) void load.reload()
      return problem ?? true
    })
  }

  return (
    <>
      <SectionLabel text={badges.length > 0 ? `Badges · ${badges.length}` : 'Badges'} />
      {load.failed && !load.savedAt && (
        <Card>
          <LoadError compact onRetry={load.reload} />
        </Card>
      )}
      {badges.length === 0 && (
        <Card>
          <Soft text="No badges yet. They arrive on their own as you keep writing and keep promises." />
        </Card>
      )}
      {badges.length > 0 && showcaseReady && (
        <Soft
          text={`Only you see these. Choose up to ${SHOWCASE_MAX} to show on your profile (${shown} of ${SHOWCASE_MAX}).`}
          style={{ marginBottom: 12 }}
        />
      )}
      <BadgeTiles badges={badges} onToggle={showcaseReady ? toggle : undefined} />
      <ErrorLine text={badges.map(({ id }) => presses.errorOf(id)).find(Boolean)} />
    </>
  )
}
