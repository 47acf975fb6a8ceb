-- How many rows the sets bring that access rules and procedures ask for, such as `private.my_circles()`. By itself the database
-- expects a thousand of each: it then reads whole tables of everybody's, where a few rows are found by an index.
do $$
declare
  _set regprocedure;
begin
  for _set in
    select oid from pg_proc
    -- Those that say it themselves keep it, and an extension its own.
    where pronamespace in ('public'::regnamespace, 'private'::regnamespace) and proretset and prorows = 1000
      and proowner = current_user::regrole and not exists (select from pg_depend where objid = pg_proc.oid and deptype = 'e')
  loop
    execute format('alter function %s rows 20', _set);
  end loop;
end $$;
