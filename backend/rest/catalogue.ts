import type { Db } from '../db.ts'

export type Column = {
  name: string
  type: string
  nullable: boolean
  /** The expression that fills it, null when there is none. */
  default: string | null
  generated: boolean
  /** A function of the row, read only where it is named. */
  computed?: boolean
  /** What somebody signed in may do with it, as far as the grants go. */
  readable: boolean
  insertable: boolean
  updatable: boolean
}

/** A table or view, or what a procedure answers when it is read like one. */
export type Relation = {
  name: string
  isView: boolean
  columns: Column[]
  /** Column lists that hold each value once, the primary key first. */
  keys: string[][]
  hasPrimaryKey: boolean
}

/** How rows of two tables belong together, seen from one of them. */
export type Link = {
  name: string
  to: string
  columns: string[]
  toColumns: string[]
  /** At most one row is on the other side. */
  single: boolean
  /** The foreign key stands on this side. */
  own: boolean
}

export type Procedure = {
  name: string
  args: { name: string; type: string; optional: boolean }[]
  /** Many rows or values, not one. */
  isSet: boolean
  /** The table whose rows it gives back. */
  relation: string | null
  /** The columns of the rows that it gives back; null for a single value. */
  columns: Column[] | null
  returns: string
  /** Somebody signed in may call it. */
  callable: boolean
}

export type Catalogue = {
  relations: Map<string, Relation>
  links: Map<string, Link[]>
  procedures: Map<string, Procedure[]>
}

type Reference = { name: string; from: string; columns: string[]; to: string; toColumns: string[] }

const RELATIONS = `
  select c.relname as name, c.relkind <> 'r' as "isView", base.name as base,
    coalesce((select json_agg(json_build_object(
      'name', a.attname, 'type', format_type(a.atttypid, null), 'nullable', not coalesce(b.attnotnull, a.attnotnull),
      'default', pg_get_expr(d.adbin, d.adrelid), 'generated', a.attgenerated <> '' or a.attidentity = 'a',
      'readable', has_column_privilege('authenticated', c.oid, a.attnum, 'select'),
      'insertable', has_column_privilege('authenticated', c.oid, a.attnum, 'insert'),
      'updatable', has_column_privilege('authenticated', c.oid, a.attnum, 'update')
    ) order by a.attnum)
    from pg_attribute a
    left join pg_attribute b on (b.attrelid, b.attname) = (base.oid, a.attname)
    left join pg_attrdef d on (d.adrelid, d.adnum) = (coalesce(b.attrelid, a.attrelid), coalesce(b.attnum, a.attnum))
    where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped), '[]') as columns,
    coalesce((select json_agg(k.columns order by k.indisprimary desc, k.indexrelid) from (
      select i.indisprimary, i.indexrelid, (
        select json_agg(a.attname order by x.n) from unnest(i.indkey::int2[]) with ordinality x(attnum, n)
        join pg_attribute a on (a.attrelid, a.attnum) = (i.indrelid, x.attnum)
      ) as columns
      from pg_index i
      where i.indrelid = coalesce(base.oid, c.oid) and i.indisunique and i.indpred is null and i.indexprs is null
    ) k), '[]') as keys,
    exists (select from pg_index where indrelid = coalesce(base.oid, c.oid) and indisprimary) as "hasPrimaryKey"
  from pg_class c
  -- The table that a view shows, if it shows a single one. Its columns keep their names there.
  left join lateral (
    select min(b.oid) as oid, min(b.relname::text) as name
    from pg_rewrite r
    join pg_depend d on d.classid = 'pg_rewrite'::regclass and d.objid = r.oid and d.refclassid = 'pg_class'::regclass
    join pg_class b on b.oid = d.refobjid and b.relkind in ('r', 'p') and b.relnamespace = c.relnamespace
    where r.ev_class = c.oid and c.relkind = 'v'
    having count(distinct b.oid) = 1
  ) base on true
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v')`

const REFERENCES = `
  select k.conname as name, f.relname as from, t.relname as to,
    (select json_agg(a.attname order by x.n) from unnest(k.conkey) with ordinality x(attnum, n)
      join pg_attribute a on (a.attrelid, a.attnum) = (k.conrelid, x.attnum)) as columns,
    (select json_agg(a.attname order by x.n) from unnest(k.confkey) with ordinality x(attnum, n)
      join pg_attribute a on (a.attrelid, a.attnum) = (k.confrelid, x.attnum)) as "toColumns"
  from pg_constraint k join pg_class f on f.oid = k.conrelid join pg_class t on t.oid = k.confrelid
  where k.contype = 'f' and f.relnamespace = 'public'::regnamespace and t.relnamespace = f.relnamespace
  order by f.relname, k.conname`

const PROCEDURES = `
  select p.proname as name, p.proretset as "isSet", r.relname as relation, format_type(p.prorettype, null) as returns,
    has_function_privilege('authenticated', p.oid, 'execute') as callable,
    coalesce((select json_agg(json_build_object(
      'name', p.proargnames[x.n], 'type', format_type(x.type, null), 'optional', x.n > p.pronargs - p.pronargdefaults
    ) order by x.n) from unnest(p.proargtypes::oid[]) with ordinality x(type, n)), '[]') as args,
    case when t.typtype = 'c' then (
      select json_agg(json_build_object('name', a.attname, 'type', format_type(a.atttypid, null),
        'nullable', true, 'default', null, 'generated', false) order by a.attnum)
      from pg_attribute a where a.attrelid = t.typrelid and a.attnum > 0 and not a.attisdropped
    ) else (
      select json_agg(json_build_object('name', p.proargnames[x.n], 'type', format_type(x.type, null),
        'nullable', true, 'default', null, 'generated', false) order by x.n)
      from unnest(p.proallargtypes) with ordinality x(type, n)
      where p.proargmodes[x.n] in ('o', 'b', 't')
    ) end as columns
  from pg_proc p join pg_type t on t.oid = p.prorettype left join pg_class r on r.oid = t.typrelid and r.relkind <> 'c'
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and t.typname not in ('trigger', 'event_trigger')
  order by p.proname, p.oid`

/** What the schema holds. Identifiers in statements come only from here. */
export async function readCatalogue(db: Db): Promise<Catalogue> {
  const [rows, references, procedures] = await db.admin(async (tx) => [
    await tx.query<Relation & { base: string | null }>(RELATIONS),
    await tx.query<Reference>(REFERENCES),
    await tx.query<Procedure>(PROCEDURES),
  ])
  const relations = new Map<string, Relation>()
  const views = new Map<string, string[]>()
  for (const { base, ...relation } of rows) {
    const has = (name: string) => relation.columns.some((column) => column.name === name)
    const keys = relation.keys.filter((key) => key.every(has))
    relations.set(relation.name, { ...relation, keys, hasPrimaryKey: relation.hasPrimaryKey && keys.length > 0 })
    if (base) views.set(base, [...(views.get(base) ?? []), relation.name])
  }
  for (const { name, args, returns: type, callable } of procedures) {
    const relation = args.length === 1 && callable && relations.get(args[0]?.type ?? '')
    const rights = { readable: true, insertable: false, updatable: false }
    if (relation)
      relation.columns.push({ name, type, nullable: true, default: null, generated: true, computed: true, ...rights })
  }

  const links = new Map<string, Link[]>()
  const add = (from: string, link: Link) => links.set(from, [...(links.get(from) ?? []), link])
  // A table that the app can't read at all stands behind a view, and only the view counts.
  const sides = (name: string, columns: string[]) =>
    [name, ...(views.get(name) ?? [])].filter((side) =>
      columns.every((column) => relations.get(side)?.columns.some((c) => c.name === column && c.readable)),
    )
  for (const { name, from, columns, to, toColumns } of references) {
    for (const a of sides(from, columns)) {
      for (const b of sides(to, toColumns)) {
        const single = relations.get(a)?.keys.some((key) => key.every((column) => columns.includes(column))) ?? false
        add(a, { name, to: b, columns, toColumns, single: true, own: true })
        add(b, { name, to: a, columns: toColumns, toColumns: columns, single, own: false })
      }
    }
  }
  return { relations, links, procedures: Map.groupBy(procedures, (procedure) => procedure.name) }
}
