-- A token lives for up to an hour after its session was ended: by signing out everywhere, by a new password. So each
-- request, file and room asks whether the session still stands.

/* Whether the session of the caller's token still stands. In rules, `(select private.session_stands())` asks once. */
create or replace function private.session_stands() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from auth.sessions where id = (auth.jwt() ->> 'session_id')::uuid and user_id = auth.uid()
  )
$$;
grant execute on function private.session_stands to authenticated;

/* Called before each request to tables and procedures. The app renews its session at this word, and hears that it ended. */
create or replace function private.refuse_ended_session() returns void language plpgsql stable as $$
begin
  if auth.role() is distinct from 'authenticated' then return; end if;
  if not private.session_stands() then
    raise sqlstate 'PT401' using message = 'The session of this JWT has ended';
  end if;
end $$;
grant execute on function private.refuse_ended_session to anon, authenticated, service_role;

create policy "sessions that stand" on storage.objects as restrictive to authenticated
  using ((select private.session_stands()));

-- On the hosted platform a setting names the function.
do $$
begin
  if to_regrole('authenticator') is null then return; end if;
  alter role authenticator set pgrst.db_pre_request = 'private.refuse_ended_session';
  notify pgrst, 'reload config';
exception when insufficient_privilege then
  raise warning 'The operator has to set pgrst.db_pre_request: see "What the operator sets" in README.md';
end $$;
