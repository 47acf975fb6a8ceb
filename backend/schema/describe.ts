import type { Tx } from '../db.ts'

/**
 * What a table is made of, as statements that make it anew, in an order in which they can run. Only this part of a schema
 * outlives an update: everything else is dropped and made again.
 */
const TABLES = `
  with tables as (
    select c.oid, format('%s.%I', relnamespace::regnamespace, relname) as name from pg_class c
    where relkind = 'r' and relnamespace::regnamespace::text in ('public', 'private')
  ), needed as (
    -- Procedures and types that a column, a check or an index works with.
    select distinct d.refclassid, d.refobjid from pg_depend d
    where d.classid in ('pg_attrdef'::regclass, 'pg_constraint'::regclass, 'pg_class'::regclass)
  )
  select 0 as step, 'create schema if not exists private' as text
  union all
  select 1, format('create domain %s.%I as %s %s', typnamespace::regnamespace, typname,
      format_type(typbasetype, typtypmod), (select string_agg(pg_get_constraintdef(oid), ' ') from pg_constraint where contypid = t.oid))
    from pg_type t where typtype = 'd' and typnamespace::regnamespace::text in ('public', 'private')
  union all
  select 2, pg_get_functiondef(p.oid) from pg_proc p
    where (select true from needed where refclassid = 'pg_proc'::regclass and refobjid = p.oid)
      and pronamespace::regnamespace::text in ('public', 'private')
  union all
  select 3, format('create table %s (%s)', name, (
      select string_agg(concat_ws(' ', quote_ident(attname), format_type(atttypid, atttypmod),
        case when attgenerated = 's' then 'generated always as (' || pg_get_expr(adbin, adrelid) || ') stored'
          when attidentity <> '' then 'generated always as identity'
          else 'default ' || pg_get_expr(adbin, adrelid) end,
        case when attnotnull then 'not null' end), ', ' order by attname)
      from pg_attribute left join pg_attrdef on (adrelid, adnum) = (attrelid, attnum)
      where attrelid = tables.oid and attnum > 0 and not attisdropped))
    from tables
  union all
  select case contype when 'f' then 6 else 4 end,
      format('alter table %s add constraint %I %s', name, conname, pg_get_constraintdef(k.oid))
    from tables join pg_constraint k on conrelid = tables.oid where contype <> 'n'
  union all
  select 5, pg_get_indexdef(indexrelid) from tables join pg_index on indrelid = oid
    where not exists (select from pg_constraint where conindid = indexrelid and contype <> 'f')
  order by 1, 2`

const REST = `
  with procedures as (
    select oid, proacl from pg_proc where pronamespace::regnamespace::text in ('public', 'private')
      and not exists (select from pg_depend where objid = pg_proc.oid and deptype = 'e')
  )
  select pg_get_functiondef(oid) as text from procedures
  union all
  select format('%s %s', tgrelid::regclass, pg_get_triggerdef(oid)) from pg_trigger where not tgisinternal
  union all
  select format('view %s as %s', oid::regclass, pg_get_viewdef(oid)) from pg_class where relkind = 'v' and relnamespace = 'public'::regnamespace
  union all
  select format('policy %s', to_jsonb(p)) from pg_policies p
  union all
  select format('bucket %s', to_jsonb(b) - '{created_at,updated_at}'::text[]) from storage.buckets b
  union all
  select format('table %s: %s %s', c.oid::regclass, c.relrowsecurity,
      (select string_agg(a::text, ' ' order by a::text) from unnest(c.relacl) a)) from pg_class c
    where relnamespace::regnamespace::text in ('public', 'private') and relkind in ('r', 'v')
  union all
  select format('column %s.%s: %s', attrelid::regclass, attname, (select string_agg(a::text, ' ' order by a::text) from unnest(attacl) a))
    from pg_attribute join pg_class c on c.oid = attrelid
    where relnamespace::regnamespace::text in ('public', 'private') and attacl is not null
  union all
  select format('procedure %s: %s', oid::regprocedure, (select string_agg(a::text, ' ' order by a::text) from unnest(proacl) a))
    from procedures
  order by 1`

/** The tables as SQL, a statement a line where it can be. */
export const describeTables = (tx: Tx) => textsOf(tx, TABLES)

/** Everything that `schema/` has made, to be compared. */
export const describeAll = async (tx: Tx) => [...(await textsOf(tx, TABLES)), ...(await textsOf(tx, REST))]

const textsOf = async (tx: Tx, sql: string) => (await tx.query<{ text: string }>(sql)).map((row) => row.text.trim())
