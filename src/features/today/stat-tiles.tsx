import { StatRow, StatTile } from '@/ui/notebook/stat-tile'

type Props = { thisMonth: number; best: number; count: number }

/** The diary in three numbers. */
export function StatTiles({ thisMonth, best, count }: Props) {
  return (
    <StatRow>
      <StatTile label="This month" value={thisMonth} sub={thisMonth === 1 ? 'page' : 'pages'} />
      <StatTile label="Best streak" value={best} sub={best === 1 ? 'day' : 'days'} />
      <StatTile label="All time" value={count} sub={count === 1 ? 'page' : 'pages'} />
    </StatRow>
  )
}
