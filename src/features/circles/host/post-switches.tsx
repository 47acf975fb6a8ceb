import { Fragment } from 'react'
import type { Load } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { SwitchRow } from '@/ui/notebook-kit'
import { RowError, SectionLabel, useLastPress } from '@/ui/screen-kit'
import { HOST_POSTS, type HostPost, type HostSettings } from './host-rules'
import { savePost } from './host-store'

type Props = { circleId: string; offered: Record<HostPost, boolean>; settings: Load<HostSettings> }

/** The host's other posts. Each is saved as it is switched. */
export function PostSwitches({ circleId, offered, settings }: Props) {
  const uid = useUserId()
  const switches = useLastPress<boolean>(`host posts ${circleId}`, {
    stored: (slug, on) => settings.change((all) => ({ ...all, posts: { ...all.posts, [slug]: on } })),
  })
  const shown = HOST_POSTS.filter(({ slug }) => offered[slug])
  if (shown.length === 0) return null

  const toggle = (slug: HostPost, to: boolean) =>
    switches.press(slug, !to, to, async (on) => {
      const saved = await savePost(circleId, uid, slug, on)
      return saved.ok || saved.message
    })
  const isOn = (slug: HostPost) => switches.shown(slug, settings.data?.posts[slug] === true, settings.readBefore)
  return (
    <>
      <SectionLabel text="The host also" />
      {shown.map(({ slug, title, line }) => (
        <Fragment key={slug}>
          <SwitchRow title={title} line={line} value={isOn(slug)} onChange={(to) => void toggle(slug, to)} />
          <RowError text={switches.errorOf(slug)} />
        </Fragment>
      ))}
    </>
  )
}
