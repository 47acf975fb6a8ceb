import { Fragment, useState } from 'react'
import type { Load } from '@/core/data/use-load'
import { useUserId } from '@/core/session/session'
import { SwitchRow } from '@/ui/notebook-kit'
import { RowError, SectionLabel, useAction } from '@/ui/screen-kit'
import { HOST_POSTS, type HostPost, type HostSettings } from './host-rules'
import { savePost } from './host-store'

type Props = { circleId: string; offered: Record<HostPost, boolean>; settings: Load<HostSettings> }

/** The host's other posts. Each is saved as it is switched. */
export function PostSwitches({ circleId, offered, settings }: Props) {
  const uid = useUserId()
  const action = useAction({ perKey: true })
  // Shown as switched while it is being saved.
  const [wanted, setWanted] = useState<Partial<Record<HostPost, boolean>>>({})
  const shown = HOST_POSTS.filter(({ slug }) => offered[slug])
  if (shown.length === 0) return null

  const toggle = (slug: HostPost, on: boolean) => {
    setWanted({ ...wanted, [slug]: on })
    void action.run(slug, () => savePost(circleId, uid, slug, on), {
      after: () => settings.change((all) => ({ ...all, posts: { ...all.posts, [slug]: on } })),
    })
  }
  return (
    <>
      <SectionLabel text="The host also" />
      {shown.map(({ slug, title, line }) => (
        <Fragment key={slug}>
          <SwitchRow
            title={title}
            line={line}
            value={(action.isBusy(slug) ? wanted : settings.data?.posts)?.[slug] === true}
            disabled={action.isBusy(slug)}
            onChange={(on) => toggle(slug, on)}
          />
          <RowError text={action.errorOf(slug)} />
        </Fragment>
      ))}
    </>
  )
}
