import { useRef, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { tap, warn } from '@/ui/haptics'
import { Card } from '@/ui/notebook-kit'
import { ErrorLine, SectionLabel, Soft } from '@/ui/screen-kit'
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
  /** What was pressed and isn't saved yet, by badge. It stands over whatever is loaded meanwhile. */
  const [pressed, setPressed] = useState<Record<string, boolean>>({})
  const saving = useRef(new Set<string>())
  const [error, setError] = useState<string | null>(null)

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
  const badges = load.data.badges.map((badge) => ({ ...badge, featured: pressed[badge.id] ?? badge.featured }))
  const shown = badges.filter(({ featured }) => featured).length

  const toggle = async ({ id, featured }: Badge) => {
    if (saving.current.has(id)) return
    if (!featured && shown >= SHOWCASE_MAX) {
      warn()
      return setError(LIMIT_WORDS)
    }
    saving.current.add(id)
    tap()
    setError(null)
    setPressed((now) => ({ ...now, [id]: !featured }))
    const problem = await setFeatured(uid, id, !featured)
    if (problem) {
      warn()
      setError(problem)
      void load.reload()
    } else {
      load.change((now) => ({
        ...now,
        badges: now.badges.map((badge) => (badge.id === id ? { ...badge, featured: !featured } : badge)),
      }))
    }
    setPressed((now) => Object.fromEntries(Object.entries(now).filter(([other]) => other !== id)))
    saving.current.delete(id)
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
      <ErrorLine text={error} />
    </>
  )
}
